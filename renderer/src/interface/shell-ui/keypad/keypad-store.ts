import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { createStore } from "#store/observable.ts";

import { applyKeypadKey, type KeypadKey } from "./apply-keypad-key.ts";
import { keypadModeFor, type KeypadMode } from "./keypad-mode.ts";

interface KeypadState {
  readonly attached: (KeypadMode & { readonly field: HTMLInputElement }) | null;
  /** The attached field's text. */
  readonly text: string;
}

export const keypadStore = createStore<KeypadState>(() => ({ attached: null, text: "" }));

/** A field that is removed sends no event, and neither does one whose text is reverted. */
const CHECK_INTERVAL_MS = 200;

/** The user asked for the system's keyboard in this field, and keeps it until the field is left. */
let handedOver: HTMLInputElement | undefined;
let checking: ReturnType<typeof setInterval> | undefined;

const isEnabled = (): boolean => inputEnvironmentStore.getState().keypad;
const attachedField = (): HTMLInputElement | undefined => keypadStore.getState().attached?.field;

function attach(field: EventTarget | null): void {
  if (!(field instanceof HTMLInputElement) || field.readOnly) return;
  if (field === handedOver || field === attachedField()) return;
  const { dataset, type } = field;
  const inputMode = field.getAttribute("inputmode") ?? "";
  const mode = keypadModeFor({ keypad: dataset.ovKeypad, units: dataset.ovKeypadUnits, inputMode, type });
  if (!mode) return;
  detach();
  dataset.ovKeypadInputmode = inputMode;
  field.setAttribute("inputmode", "none");
  checking = setInterval(check, CHECK_INTERVAL_MS);
  keypadStore.setState({ attached: { ...mode, field }, text: field.value });
}

function detach(): void {
  const field = attachedField();
  if (!field) return;
  clearInterval(checking);
  const inputMode = field.dataset.ovKeypadInputmode;
  if (inputMode) field.setAttribute("inputmode", inputMode);
  else field.removeAttribute("inputmode");
  delete field.dataset.ovKeypadInputmode;
  keypadStore.setState({ attached: null });
}

function check(): void {
  const field = attachedField();
  if (field === document.activeElement) keypadStore.setState({ text: field.value });
  else detach();
}

function leave({ target }: FocusEvent): void {
  if (target === handedOver) handedOver = undefined;
  if (target === attachedField()) detach();
}

function press({ target, pointerType }: PointerEvent): void {
  if (!isEnabled() && pointerType !== "touch" && target === document.activeElement) attach(target);
}

const follow = (): void => (isEnabled() ? attach(document.activeElement) : detach());

/** Gives the keypad to numeric fields as they get the focus; where it is off, on a second click into one. */
export function watchNumericFields(): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  document.addEventListener("focusin", ({ target }) => isEnabled() && attach(target), options);
  document.addEventListener("focusout", leave, options);
  document.addEventListener("pointerdown", press, options);
  document.addEventListener("input", check, options);
  const stop = inputEnvironmentStore.subscribe(({ keypad }, previous) => keypad !== previous.keypad && follow());
  follow();
  return () => {
    listening.abort();
    stop();
    detach();
  };
}

/** Edits the field as typing would. */
export function pressKeypadKey(key: KeypadKey): void {
  check();
  const field = attachedField();
  if (!field) return;
  const { value, selectionStart, selectionEnd } = field;
  const next = applyKeypadKey({ value, start: selectionStart ?? value.length, end: selectionEnd ?? value.length }, key);
  // React watches the element's own setter, and would take what is written through that as no change.
  Reflect.set(HTMLInputElement.prototype, "value", next.value, field);
  // Before the event, since suggestions depend on the caret. Fields of type number have none.
  if (selectionStart !== null) field.setSelectionRange(next.start, next.end);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}

function sendKey(key: "Enter" | "Escape"): void {
  attachedField()?.dispatchEvent(new KeyboardEvent("keydown", { key, code: key, bubbles: true, cancelable: true }));
}

export const applyKeypad = (): void => sendKey("Enter");

export function cancelKeypad(): void {
  const field = attachedField();
  sendKey("Escape");
  // A field that kept the focus would call up the system's keyboard.
  if (isEnabled()) field?.blur();
  detach();
}

export function handOverToSystemKeyboard(): void {
  handedOver = attachedField();
  detach();
}
