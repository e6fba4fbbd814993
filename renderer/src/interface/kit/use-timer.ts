import { useEffect, useState } from "react";

interface Timer {
  /** Takes the place of what was waiting. */
  readonly start: (run: () => void, delayMs: number) => void;
  readonly cancel: () => void;
}

function createTimer(): Timer {
  let waiting: ReturnType<typeof setTimeout> | undefined;
  return {
    start(run, delayMs) {
      clearTimeout(waiting);
      waiting = setTimeout(run, delayMs);
    },
    cancel: () => clearTimeout(waiting),
  };
}

/** One delayed call at a time, which never outlives the component. */
export function useTimer(): Timer {
  const [timer] = useState(createTimer);
  useEffect(() => timer.cancel, [timer]);
  return timer;
}
