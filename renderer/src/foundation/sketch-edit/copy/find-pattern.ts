import type { Sketch, SketchPattern } from "#foundation/model/sketch/sketch.ts";

/** The pattern that an entity belongs to, as a source, a copy or a direction line. */
export const patternOf = ({ patterns }: Sketch, id: string): SketchPattern | undefined =>
  patterns?.find(
    (pattern) =>
      pattern.sources.includes(id) ||
      pattern.created.includes(id) ||
      (pattern.kind === "linear" && pattern.lines.includes(id)),
  );
