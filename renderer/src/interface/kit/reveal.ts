/** Scrolls it into sight as it appears, given as its `ref`: under the last row in sight it would lie out of it. */
export const reveal = (element: Element | null): void => element?.scrollIntoView({ block: "nearest" });

const IN_ITS_PANEL = { block: "nearest", container: "nearest" } as const;

/** Scrolls only its own panel: the one that the user works in stays under the pointer. */
export const revealInPanel = (row: Element | null | undefined): void => row?.scrollIntoView(IN_ITS_PANEL);
