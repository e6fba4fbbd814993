import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  CONSTRAINT_KINDS,
  DIMENSION_KINDS,
  type CurveEntity,
  type Sketch,
  type SketchConstraint,
  type SketchDimension,
} from "#foundation/model/sketch/sketch.ts";

type WithoutId<T> = T extends unknown ? Omit<T, "id"> : never;

export interface WrittenSketch {
  readonly points: Readonly<Record<string, Vec2>>;
  readonly curves?: Readonly<Record<string, WithoutId<CurveEntity>>>;
  /** The kind and the references, for "rotate" followed by the angle: "coincident a b". */
  readonly constraints?: readonly string[];
  /** By name, the kind, the references and the value or formula: "distance a b = 10". */
  readonly dimensions?: Readonly<Record<string, string>>;
}

/** A sketch in few words. Constraints are called k1, k2...; a dimension's id is its name. */
export function writtenSketch({ points, curves = {}, constraints = [], dimensions = {} }: WrittenSketch): Sketch {
  return {
    entities: [
      ...Object.entries(points).map(([id, [x, y]]) => ({ id, kind: "point" as const, x, y })),
      ...Object.entries(curves).map(([id, curve]) => Object.assign({ id }, curve)),
    ],
    constraints: constraints.map(writtenConstraint),
    dimensions: Object.entries(dimensions).map(writtenDimension),
  };
}

function writtenConstraint(text: string, index: number): SketchConstraint {
  const [word, ...rest] = text.split(" ");
  const kind = oneOf(CONSTRAINT_KINDS, word);
  const value = kind === "rotate" ? Number(rest.pop()) : undefined;
  return { id: `k${index + 1}`, kind, refs: rest, ...(value !== undefined && { value }) };
}

function writtenDimension([name, text]: readonly [string, string]): SketchDimension {
  const [subject = "", amount = ""] = text.split(" = ");
  const [word, ...refs] = subject.split(" ");
  const value = Number(amount);
  const size = Number.isNaN(value) ? { value: 1, expression: amount } : { value };
  return { id: name, name, kind: oneOf(DIMENSION_KINDS, word), refs, ...size };
}

function oneOf<T extends string>(kinds: readonly T[], word: string | undefined): T {
  const kind = kinds.find((known) => known === word);
  if (kind === undefined) throw new Error(`No such kind: ${word}`);
  return kind;
}

/** Curves, by the names of their points. */
export const line = (a: string, b: string) => ({ kind: "line", a, b }) as const;
export const arc = (center: string, start: string, end: string) => ({ kind: "arc", center, start, end }) as const;
export const circle = (center: string, radius = 1) => ({ kind: "circle", center, radius }) as const;
export const fit = (...points: readonly string[]) => ({ kind: "spline", mode: "fit", points }) as const;
