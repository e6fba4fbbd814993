import { useEffect, useState } from "react";

/** Preparing the 3D view takes time, which the user need not spend in front of an empty window. */
export function useFirstPaint(): boolean {
  const [isPast, setIsPast] = useState(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    // The browser paints right after this.
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => setIsPast(true));
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, []);
  return isPast;
}
