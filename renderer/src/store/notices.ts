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
