/** "warning" marks what was refused. */
export type NoticeTone = "info" | "warning";
type Notifier = (text: string, tone: NoticeTone) => void;

let notifier: Notifier | null = null;

/** The interface shows the notices; without one they go nowhere. */
export function setNotifier(show: Notifier | null): void {
  notifier = show;
}

/** Shows a text for a moment. */
export const notify = (text: string, tone: NoticeTone = "info"): void => notifier?.(text, tone);

/** Does what the user asked for. Where it is refused with such an error, they are told why, and the answer is false. */
export function doOrExplain(refusal: new (message: string) => Error, action: () => void): boolean {
  try {
    action();
    return true;
  } catch (error) {
    if (!(error instanceof refusal)) throw error;
    notify(error.message, "warning");
    return false;
  }
}
