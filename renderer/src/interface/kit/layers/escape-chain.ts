import { useEffectEvent, useLayoutEffect, type RefObject } from "react";

/** Escape undoes the innermost thing, and only that: earlier layers are asked first. */
export const ESCAPE_LAYERS = [
  "fieldRevert",
  "drag",
  "menu",
  "tool",
  "modal",
  "detachedFunction",
  "functionTab",
  "selection",
] as const;
export type EscapeLayer = (typeof ESCAPE_LAYERS)[number];

/** Answers whether it took the key. */
type EscapeHandler = (event: KeyboardEvent) => boolean;

interface Entry {
  readonly layer: EscapeLayer;
  readonly handler: EscapeHandler;
  readonly order: number;
}

const FREE_TEXT = '[data-escape-free-text], textarea, [contenteditable="true"]';
const TEXT_TYPES = new Set(["text", "search", "email", "url", "tel", "password"]);

/** What Escape does in fields of several lines, which no layer hears of. */
const freeTextHandlers = new WeakMap<Element, () => void>();

/** In the order in which they are asked within their layers. */
let entries: readonly Entry[] = [];
const installs = new Map<Window, number>();

/** Within a layer a higher order comes first, then the later registration. Answers the remover. */
export function registerEscapeHandler(
  layer: EscapeLayer,
  handler: EscapeHandler,
  { order = 0 }: { readonly order?: number } = {},
): () => void {
  const entry = { layer, handler, order };
  entries = [entry, ...entries].toSorted((a, b) => b.order - a.order);
  return () => {
    entries = entries.filter((other) => other !== entry);
  };
}

/** Answers whether the key was taken; nobody else gets it then. */
export function dispatchEscape(event: KeyboardEvent): boolean {
  if (event.key !== "Escape" || event.isComposing || !isTaken(event)) return false;
  event.preventDefault();
  event.stopImmediatePropagation();
  return true;
}

function isTaken(event: KeyboardEvent): boolean {
  const { target } = event;
  const freeText = target instanceof Element && target.closest(FREE_TEXT);
  if (freeText) {
    freeTextHandlers.get(freeText)?.();
    return true;
  }
  const isInText = target instanceof HTMLInputElement && TEXT_TYPES.has(target.type);
  // A text field ends the route after the first layer.
  return ESCAPE_LAYERS.some(
    (layer) => entries.some((entry) => entry.layer === layer && entry.handler(event)) || isInText,
  );
}

/** The listener stays until every install has been removed. */
export function installEscapeRouting(target: Window): () => void {
  installs.set(target, (installs.get(target) ?? 0) + 1);
  target.addEventListener("keydown", dispatchEscape, true);
  let isRemoved = false;
  return () => {
    if (isRemoved) return;
    isRemoved = true;
    const left = (installs.get(target) ?? 1) - 1;
    installs.set(target, left);
    if (left === 0) target.removeEventListener("keydown", dispatchEscape, true);
  };
}

/** Tools and opened groups come earlier in the chain than a dialog, but one that is open lies over them. */
export const isCoveredByDialog = (): boolean => document.querySelector("[aria-modal=true]") !== null;

/** Keeps a handler on a layer while `active`; one that answers nothing has taken the key. */
export function useEscapeHandler(
  layer: EscapeLayer,
  handler: (event: KeyboardEvent) => boolean | void,
  { active = true, order = 0 }: { readonly active?: boolean; readonly order?: number } = {},
): void {
  const handle = useEffectEvent(handler);
  useLayoutEffect(() => {
    if (!active) return;
    const uninstall = installEscapeRouting(window);
    const take = (event: KeyboardEvent): boolean =>
      !(layer === "tool" && isCoveredByDialog()) && handle(event) !== false;
    const remove = registerEscapeHandler(layer, take, { order });
    return () => {
      remove();
      uninstall();
    };
  }, [layer, active, order]);
}

/** For Escape while the focus is inside the element, unless a field or an open list there takes it. */
export function useEscapeWithin(element: RefObject<HTMLElement | null>, handler: () => void): void {
  useEscapeHandler(
    "fieldRevert",
    ({ target }) => {
      const isOwn = target instanceof Element && element.current?.contains(target) && target.ariaExpanded !== "true";
      return isOwn ? handler() : false;
    },
    { order: -1 },
  );
}

/** For Escape in a field of several lines. */
export function useFreeTextEscape(field: RefObject<HTMLTextAreaElement | null>, handler: () => void): void {
  const handle = useEffectEvent(handler);
  useLayoutEffect(() => {
    const element = field.current;
    if (!element) return;
    const uninstall = installEscapeRouting(window);
    freeTextHandlers.set(element, () => handle());
    return () => {
      freeTextHandlers.delete(element);
      uninstall();
    };
  }, [field]);
}
