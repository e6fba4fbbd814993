import { useLayoutEffect, type RefObject } from "react";

/** By property: several elements may publish the same one, such as the cards of a sketch and of a tool. */
const publishers = new Map<string, Set<() => void>>();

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
    const all = publishers.get(property) ?? new Set();
    publishers.set(property, all.add(publish));
    const observer = new ResizeObserver(publish);
    observer.observe(element);
    // It may move without changing its size: with the window, or when a panel opens or closes beside it.
    window.addEventListener("resize", publish);
    const panels = new MutationObserver(publish);
    const workbench = measure === "bottom" && element.closest("main");
    if (workbench) panels.observe(workbench, { childList: true });
    return () => {
      observer.disconnect();
      panels.disconnect();
      window.removeEventListener("resize", publish);
      all.delete(publish);
      style.removeProperty(property);
      for (const publishOther of all) publishOther();
    };
  }, [measured, property, measure, active]);
}
