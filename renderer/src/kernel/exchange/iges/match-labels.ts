import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { countBelow } from "#foundation/basics/values/count-below.ts";
import type { IgesEntityLabel } from "#foundation/formats/iges/names-and-colours.ts";
import type { FacePrint } from "#kernel/full-library/worker/read-iges.ts";

const FACE_TYPES: ReadonlySet<number> = new Set([
  108, 114, 118, 120, 122, 128, 140, 143, 144, 190, 192, 194, 196, 198, 510,
]);
const BODY_TYPES: ReadonlySet<number> = new Set([186, 514, 308, 408, 402]);
const TOLERANCE = 1e-4;

/** A face of an entry that has a name or a colour. */
export interface IgesFaceLabel extends FacePrint {
  readonly entity: IgesEntityLabel;
}

export interface NameAndColour {
  readonly name: string | undefined;
  readonly color: string | undefined;
}

/** The entries that say something about faces or bodies; those about faces first. */
export function labelledEntities(entities: readonly IgesEntityLabel[]): readonly IgesEntityLabel[] {
  const labelled = entities.filter(({ color, name }) => color !== undefined || name !== undefined);
  return [FACE_TYPES, BODY_TYPES].flatMap((types) => labelled.filter(({ type }) => types.has(type)));
}

/** Sewing makes new faces, so they are known again by area and centre. A part takes what most of its faces have. */
export function labelMatcher(labels: readonly IgesFaceLabel[]): (faces: readonly FacePrint[]) => NameAndColour {
  const sorted = labels.toSorted((a, b) => a.area - b.area);
  return (faces) => {
    const candidates = faces.map((face) => entitiesOf(face, sorted));
    const vote = (field: keyof NameAndColour, preferred: ReadonlySet<number>) =>
      mostFrequent(
        candidates.map((entities) => {
          const telling = entities.filter((entity) => entity[field] !== undefined);
          return (telling.find(({ type }) => preferred.has(type)) ?? telling[0])?.[field];
        }),
      );
    return { name: vote("name", BODY_TYPES), color: vote("color", FACE_TYPES) };
  };
}

function entitiesOf({ area, centroid }: FacePrint, sorted: readonly IgesFaceLabel[]): readonly IgesEntityLabel[] {
  const slack = TOLERANCE * Math.max(1, area);
  const reach = TOLERANCE * Math.max(1, Math.sqrt(area)) + 1e-6;
  const smallerThan = (limit: number): number => countBelow(sorted, (label) => label.area, limit);
  return sorted
    .slice(smallerThan(area - slack), smallerThan(area + slack))
    .filter((label) => vecDistance(label.centroid, centroid) <= reach)
    .map(({ entity }) => entity);
}

/** Of values that are equally frequent, the one that got there first. */
function mostFrequent(values: readonly (string | undefined)[]): string | undefined {
  const counts = new Map<string | undefined, number>();
  let best: string | undefined;
  for (const value of values) {
    if (value === undefined) continue;
    const count = (counts.get(value) ?? 0) + 1;
    if (count > (counts.get(best) ?? 0)) best = value;
    counts.set(value, count);
  }
  return best;
}
