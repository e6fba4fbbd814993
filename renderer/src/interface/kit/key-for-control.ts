const CHOICE = "input:is([type=checkbox], [type=radio], [type=range], [type=color])";
const TEXT_INPUT = `input:not(${CHOICE}), textarea, select, [contenteditable]:not([contenteditable=false])`;
/** What a box to tick or a slider does something with. After a click on one, every other key is still a shortcut. */
const CHOICE_KEY = /^(?: $|Arrow|Home$|End$|Page)/u;
const PRESSABLE = "button, a[href], summary";

/** After a click Enter belongs to the running tool; it presses only a button that was reached by keys. */
let focusIsByPointer = false;

export function watchFocusOrigin(signal: AbortSignal): void {
  const options = { capture: true, signal };
  focusIsByPointer = false;
  window.addEventListener("keydown", ({ key }) => (focusIsByPointer &&= !/^(?:Tab|Arrow)/u.test(key)), options);
  window.addEventListener("pointerdown", () => (focusIsByPointer = true), options);
}

/** For rows that take Enter themselves. */
export const isEnterAfterClick = (key: string): boolean => key === "Enter" && focusIsByPointer;

/** What was clicked to open something would keep taking keys that are now meant for that. */
export function releaseClickedControl(): void {
  const { activeElement } = document;
  if (focusIsByPointer && activeElement instanceof HTMLElement && !isWithin(activeElement, TEXT_INPUT)) {
    activeElement.blur();
  }
}

const isWithin = (target: EventTarget | null, selector: string): boolean =>
  target instanceof Element && target.closest(selector) !== null;

export const isInTextField = ({ target }: KeyboardEvent): boolean => isWithin(target, TEXT_INPUT);

/** The key is meant for a field, a button or a dialog, and is no shortcut. */
export const isKeyForControl = (event: KeyboardEvent): boolean =>
  isInTextField(event) ||
  (CHOICE_KEY.test(event.key) && isWithin(event.target, CHOICE)) ||
  (event.key === "Enter" && !focusIsByPointer && isWithin(event.target, PRESSABLE)) ||
  document.querySelector("[aria-modal=true]:not([data-home-screen], [data-lets-keys-through])") !== null;
