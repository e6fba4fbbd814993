import type { SketchSession } from "./sketch-session.ts";
import { sketchSessionStore } from "./store.ts";

/** The dimension that was just made, as long as its value is being typed or the next click places its label. */
function unsettledDimension(session: SketchSession | null): string | undefined {
  const added = session?.tool.kind === "dimension" ? session.tool.added : null;
  const awaitsLabel = added !== null && session?.sketch.dimensions.includes(added);
  return session?.editDimensionId ?? (awaitsLabel ? added.id : undefined);
}

export function settleNewDimensions(): void {
  sketchSessionStore.subscribe(({ session }, previous) => {
    const made = unsettledDimension(previous.session);
    if (made === undefined || unsettledDimension(session) === made) return;
    // The value that closes its field is on the way.
    queueMicrotask(() => void sketchSessionStore.getState().settleDimension(made));
  });
}
