/** How something stands; an element with `data-state-tone` takes its colour. */
export type StateTone = "success" | "warning" | "error" | "muted";
