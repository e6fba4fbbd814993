import { typedLengthToMm } from "#foundation/model/expressions/typed-length.ts";
import type { SketchDimension } from "#foundation/model/sketch/sketch.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { currentSketchSession, sketchSessionStore } from "../../session/store.ts";

/** The one that a tool has just made, and asks a value for. */
export function requestedDimension(): SketchDimension | undefined {
  const session = currentSketchSession();
  return session?.sketch.dimensions.find(({ id, driven }) => id === session.editDimensionId && !driven);
}

/** A number in the user's unit, or a formula. */
export function giveDimensionValue({ id, kind }: SketchDimension, text: string): void {
  const unit = kind === "angle" ? "mm" : preferencesStore.getState().units;
  void sketchSessionStore.getState().setDimension(id, typedLengthToMm(text, unit));
}
