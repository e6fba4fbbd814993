import { isKeyForControl } from "#interface/kit/key-for-control.ts";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { useWindowKeys } from "#interface/kit/use-window-keys.ts";

/** While the component is shown, Enter confirms and Escape cancels, as they do for a tool of the document. */
export function useEnterAndEscape(confirm: () => void, cancel: () => void): void {
  useEscapeHandler("tool", cancel);
  useWindowKeys((event) => {
    if (event.key !== "Enter" || event.isComposing || event.defaultPrevented || isKeyForControl(event)) return;
    event.preventDefault();
    confirm();
  });
}
