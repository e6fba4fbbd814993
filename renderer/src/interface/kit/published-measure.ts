import { useLayoutEffect, type RefObject } from "react";

/** Keeps a measure of an element in a property of the page, in whole pixels, for styles that make room for it. */
export function usePublishedMeasure(
  measured: RefObject<HTMLElement | null>,
  property: `--kor-${string}`,
  measure: "width" | "height" | "bottom",
  active = true,
): void {
  useLayoutEffect(() => {
    const element = measured.current;
    if (!element || !active) return;
    const { style } = document.documentElement;
    const publish = (): void => style.setProperty(property, `${Math.ceil(element.getBoundingClientRect()[measure])}px`);
    publish();
    const observer = new ResizeObserver(publish);
    observer.observe(element);
    // It may move with the window without changing its size.
    window.addEventListener("resize", publish);
    return () => {
      observer.disconnect();
      window.removeEventListener("resize", publish);
      style.removeProperty(property);
    };
  }, [measured, property, measure, active]);
}
