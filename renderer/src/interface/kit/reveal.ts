/** Scrolls it into sight as it appears, given as its `ref`: under the last row in sight it would lie out of it. */
export const reveal = (element: Element | null): void => element?.scrollIntoView({ block: "nearest" });
