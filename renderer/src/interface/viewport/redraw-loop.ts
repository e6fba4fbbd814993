export interface RedrawLoop {
  /** Asks for a call before the next picture that the screen shows. */
  readonly wake: () => void;
  readonly stop: () => void;
}

/** Sleeps until it is woken, and again as soon as `onFrame` answers that nothing goes on. */
export function createRedrawLoop(onFrame: (now: number) => boolean): RedrawLoop {
  let request: number | null = null;
  let isStopped = false;
  const step = (now: number): void => {
    request = null;
    if (onFrame(now)) wake();
  };
  const wake = (): void => {
    if (!isStopped) request ??= requestAnimationFrame(step);
  };
  return {
    wake,
    stop() {
      isStopped = true;
      if (request !== null) cancelAnimationFrame(request);
    },
  };
}
