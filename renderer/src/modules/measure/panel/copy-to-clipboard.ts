/*
 * Copies a text and reports success or failure as a notice, so callers needn't handle rejection.
 */
import { notify } from "#store/notices.ts";

export async function copyToClipboard(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text);
    notify("Copied to the clipboard");
  } catch {
    notify("Could not copy to the clipboard", "warning");
  }
}
