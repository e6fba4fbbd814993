/*
 * Keeps floating elements in place by writing inline styles straight onto them, without React
 * state. Both exported hooks run through usePlacing, which places in a layout effect after each
 * render, then again on resize and on scrolling elsewhere. useFollowAnchor measures the element,
 * has placement.ts choose a spot and writes it; useKeepInViewport leaves the place to the
 * stylesheet and only shifts or shortens. Use one of them per element, since both write translate
 * and maxHeight.
 */
import { useLayoutEffect, type RefObject } from "react";

import {
  fitIntoViewport,
  placeAtPoint,
  placeBesideAnchor,
  type BesideOptions,
  type FloatingPlacement,
  type ScreenRect,
} from "./placement.ts";
import { popoverBounds } from "./popover-bounds.ts";

export type PlacementRequest =
  | { readonly point: { readonly x: number; readonly y: number } }
  | (BesideOptions & {
      readonly anchor: ScreenRect | (() => ScreenRect | null);
      /** The element is at least as wide as its anchor. */
      readonly matchWidth?: boolean;
    });

type Floating = RefObject<HTMLElement | null>;

export const anchorRect = (element: Element | null | undefined): ScreenRect | null =>
  element?.getBoundingClientRect() ?? null;

const pixels = (length: number | undefined): string => (length === undefined ? "" : `${length}px`);

export function applyPlacement(element: HTMLElement, { x, y, side, maxHeight, maxWidth }: FloatingPlacement): void {
  Object.assign(element.style, {
    position: "fixed",
    translate: "none",
    left: pixels(x),
    top: pixels(y),
    right: "auto",
    bottom: "auto",
    maxHeight: pixels(maxHeight),
    maxWidth: pixels(maxWidth),
    overflowY: maxHeight === undefined ? "" : "auto",
  });
  // A transformed ancestor moves what is fixed inside it.
  const { left, top, width } = element.getBoundingClientRect();
  // Wanted at x = 100 inside an ancestor that shifts it by 30, the element shows up at 130; left
  // then becomes 2 * 100 - 130 = 70, which lands at 100. A width of 0 means that it isn't shown,
  // so its rectangle says nothing about such a shift.
  if (width > 0 && Math.max(Math.abs(left - x), Math.abs(top - y)) > 0.5) {
    Object.assign(element.style, { left: pixels(2 * x - left), top: pixels(2 * y - top) });
  }
  element.dataset.side = side;
}

function followAnchor(element: HTMLElement, request: PlacementRequest): void {
  const bounds = popoverBounds();
  // Earlier limits would hide the size that it wants.
  const measure = (): DOMRect => {
    Object.assign(element.style, { position: "fixed", maxHeight: "", maxWidth: "" });
    return element.getBoundingClientRect();
  };
  if ("point" in request) {
    applyPlacement(element, placeAtPoint(request.point.x, request.point.y, measure(), bounds));
    return;
  }
  // A function is asked anew at each update, so a moved anchor is followed. Null leaves the
  // element as it was.
  const anchor = typeof request.anchor === "function" ? request.anchor() : request.anchor;
  if (!anchor) return;
  // Has to come before measure(), so that styles that use the variable count in the measured size.
  if (request.matchWidth) element.style.setProperty("--ov-anchor-w", pixels(anchor.right - anchor.left));
  applyPlacement(element, placeBesideAnchor(anchor, measure(), bounds, request));
}

function keepInViewport(element: HTMLElement): void {
  const { style, dataset } = element;
  // Takes back the shift and limit of the last run first, because dx and dy count from the place
  // that the stylesheet gives.
  style.translate = "";
  if (dataset.ovKeptHeight !== undefined) style.maxHeight = dataset.ovKeptHeight.replace("none", "");
  delete dataset.ovKeptHeight;
  const rect = element.getBoundingClientRect();
  if (rect.width < 1 || rect.height < 1) return;
  const { dx, dy, maxHeight } = fitIntoViewport(rect, popoverBounds());
  if (maxHeight !== undefined) {
    dataset.ovKeptHeight = style.maxHeight || "none";
    Object.assign(style, { maxHeight: pixels(maxHeight), overflowY: "auto" });
  }
  if (dx !== 0 || dy !== 0) style.translate = `${dx}px ${dy}px`;
}

/** Places after every render, and when the window is resized or something outside the element scrolls. */
function usePlacing(floating: Floating, place: ((element: HTMLElement) => void) | null): void {
  useLayoutEffect(() => {
    const element = floating.current;
    if (!element || !place) return;
    const update = (event?: Event): void => {
      if (event?.target instanceof Node && element.contains(event.target)) return;
      // While place measures without a height limit, a list may have nothing to scroll and the
      // browser resets its position, so it is put back afterwards.
      const { scrollTop } = element;
      place(element);
      if (scrollTop !== 0) element.scrollTop = scrollTop;
    };
    update();
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener("resize", update, { signal });
    document.addEventListener("scroll", update, { capture: true, passive: true, signal });
    return () => listening.abort();
  });
}

export const useFollowAnchor = (floating: Floating, request: PlacementRequest | null): void =>
  usePlacing(floating, request && ((element) => followAnchor(element, request)));

/** For an element that its styles place. */
export const useKeepInViewport = (floating: Floating, enabled = true): void =>
  usePlacing(floating, enabled ? keepInViewport : null);
