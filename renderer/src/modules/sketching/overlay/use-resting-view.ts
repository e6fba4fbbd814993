import { useEffect, useState } from "react";

import type { PlaneView } from "./plane-view.ts";

const REST_MS = 120;

/** The view as it was when the camera last stood still, for what is too much work for each of its frames. */
export function useRestingView(view: PlaneView): PlaneView {
  const [resting, setResting] = useState(view);
  useEffect(() => {
    const timer = setTimeout(() => setResting(view), REST_MS);
    return () => clearTimeout(timer);
  }, [view]);
  return resting;
}
