const SLICE_MS = 8;

/** By a message, since the timers of a hidden window run once a second. */
const nextTurn = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.addEventListener("message", () => {
      port1.close();
      resolve();
    });
    port1.start();
    port2.postMessage(null);
  });

/**
 * Long work awaits the answered function often, so that timers, input and painting have their turn. That costs nothing
 * when they had one anyway, while the kernel was asked.
 */
export function pacer(): () => Promise<void> {
  let since = performance.now();
  let turn = nextTurn();
  return async () => {
    if (performance.now() - since < SLICE_MS) return;
    await turn;
    since = performance.now();
    turn = nextTurn();
  };
}
