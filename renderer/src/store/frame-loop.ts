/** After a stall an animation goes on where it was. */
const LONGEST_FRAME_SECONDS = 0.25;

interface FrameLoop {
  start(): void;
  stop(): void;
}

/** Calls back with every frame of the display until it is stopped, with the seconds since the frame before. */
export function createFrameLoop(onFrame: (seconds: number) => void): FrameLoop {
  let cancel: (() => void) | null = null;

  function request(former: number | null): void {
    const advance = (stamp: number): void => {
      request(stamp);
      onFrame(Math.min((stamp - (former ?? stamp)) / 1000, LONGEST_FRAME_SECONDS));
    };
    if (typeof requestAnimationFrame === "function") {
      const frame = requestAnimationFrame(advance);
      cancel = () => cancelAnimationFrame(frame);
    } else {
      const timer = setTimeout(() => advance(performance.now()), 16);
      cancel = () => clearTimeout(timer);
    }
  }

  function stop(): void {
    cancel?.();
    cancel = null;
  }
  return {
    stop,
    start() {
      stop();
      request(null);
    },
  };
}
