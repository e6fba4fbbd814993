/** With Ctrl or Command: new windows and tabs, closing, printing, opening and saving pages, zoom, find, history … */
const BROWSER_KEYS_WITH_CONTROL = new Set([..."abcdefghijklmnopqrstuvwxyz0123456789+-=,"]);
/** These work in text fields, and nowhere else do they disturb. */
const EDITING_KEYS = new Set([..."acvxyz"]);
const FUNCTION_KEY = /^F\d+$/;

/** Takes away what a browser does on its own and a program's window must not do. */
export function preventBrowserDefaults(): void {
  stayOnPage();
  afterPage("keydown", (event) => {
    if (isBrowserKey(event)) event.preventDefault();
  });
  afterPage("contextmenu", (event) => event.preventDefault());
  addEventListener("wheel", (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  // A dropped file would replace the page.
  addEventListener("dragover", (event) => event.preventDefault());
  addEventListener("drop", (event) => event.preventDefault());
}

function stayOnPage(): void {
  let isReloading = false;
  navigation.addEventListener("navigate", (event) => {
    if (event.navigationType === "reload") isReloading = true;
    else if (!event.destination.sameDocument && event.downloadRequest === null) event.preventDefault();
  });
  // Whoever closes the window thereby asks the page first.
  addEventListener("beforeunload", (event) => {
    if (!isReloading) event.preventDefault();
  });
}

/** Handles events once the page is done with them: its shortcuts ignore keys whose default is prevented already. */
function afterPage<Type extends "keydown" | "contextmenu">(
  type: Type,
  handle: (event: WindowEventMap[Type]) => void,
): void {
  addEventListener(
    type,
    () => {
      // Listeners run in the order in which they were added.
      removeEventListener(type, handle);
      addEventListener(type, handle);
    },
    { capture: true },
  );
}

function isBrowserKey({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  if (ctrlKey || metaKey)
    return BROWSER_KEYS_WITH_CONTROL.has(key.toLowerCase()) && !EDITING_KEYS.has(key.toLowerCase());
  return FUNCTION_KEY.test(key) || (altKey && (key === "ArrowLeft" || key === "ArrowRight" || key === "Home"));
}
