/** Takes away what a browser does on its own and a program's window must not do. */
export function preventBrowserDefaults(): void {
  stayOnPage();
  afterPage("keydown", (event) => {
    if (isBrowserKey(event)) event.preventDefault();
  });
  window.open = () => null;
  afterPage("click", refuseNewWindow);
  afterPage("auxclick", refuseNewWindow);
  afterPage("contextmenu", (event) => event.preventDefault());
  addEventListener("wheel", (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  afterPage("dragover", refuseFiles);
  afterPage("drop", refuseFiles);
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
function afterPage<Type extends keyof WindowEventMap>(type: Type, handle: (event: WindowEventMap[Type]) => void): void {
  addEventListener(
    type,
    (event) => {
      // The page is also done with what a dialog or a menu keeps to itself.
      for (const name of ["stopPropagation", "stopImmediatePropagation"] as const) {
        event[name] = () => {
          Event.prototype[name].call(event);
          handle(event);
        };
      }
      // Listeners run in the order in which they were added.
      removeEventListener(type, handle);
      addEventListener(type, handle);
    },
    { capture: true },
  );
}

/** A file that the page doesn't take would replace it. */
function refuseFiles(event: DragEvent): void {
  if (event.defaultPrevented) return;
  event.preventDefault();
  if (event.dataTransfer) event.dataTransfer.dropEffect = "none";
}

/** A link may ask for a window of its own, and so may the keys and buttons that it is clicked with. */
function refuseNewWindow(event: MouseEvent): void {
  const link = event.target instanceof Element ? event.target.closest("a") : null;
  if (!link) return;
  const isOrdinary = event.button === 0 && !event.ctrlKey && !event.shiftKey && !event.metaKey;
  if (!isOrdinary || (link.target !== "" && link.target !== "_self")) event.preventDefault();
}

/** With Ctrl these open windows, close, print, zoom and so on, apart from those that edit text. */
function isBrowserKey({ key, ctrlKey, metaKey, shiftKey, altKey }: KeyboardEvent): boolean {
  // On macOS: Quit, Close, Hide and Minimise, as in every program.
  if (metaKey && !ctrlKey && !shiftKey && /^[qwhm]$/i.test(key)) return false;
  // The browser's task manager.
  if (shiftKey && key === "Escape") return true;
  if (ctrlKey || metaKey) return key.length === 1 && !(shiftKey ? "vz" : "acvxyz").includes(key.toLowerCase());
  return /^(F\d+|Browser.*)$/.test(key) || (altKey && (key === "ArrowLeft" || key === "ArrowRight" || key === "Home"));
}
