import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import {
  entityMap,
  type EntityMap,
  type Sketch,
  type SketchConstraint,
  type SketchEntity,
} from "#foundation/model/sketch/sketch.ts";

/** What a pattern's step or a mirror line does to points: from images back to where they come from. */
type Movement = Map<string, string>;

/**
 * Arcs and ellipses whose every point is held as the copy of another one's. They keep their shape by themselves, which
 * leaves a large pattern with next to nothing to solve.
 */
export function copiedShapes({ entities, constraints }: Sketch): ReadonlySet<string> {
  const movements = movementsByImage(constraints, entityMap({ entities }));
  const copies = new Set<string>();
  if (movements.size === 0) return copies;
  // Only earlier curves count as originals, so that no two vouch for one another.
  const originals = new Set<string>();
  for (const entity of entities) {
    if (entity.kind !== "arc" && entity.kind !== "ellipse" && entity.kind !== "ellipticArc") continue;
    const points = entityPointIds(entity);
    const candidates = new Set(points.flatMap((point) => movements.get(point) ?? []));
    const isCopy = [...candidates].some((movement) => {
      const sources = points.map((point) => movement.get(point)).filter((source) => source !== undefined);
      return sources.length === points.length && originals.has(shapeKey(entity, sources));
    });
    if (isCopy) copies.add(entity.id);
    originals.add(shapeKey(entity, points));
  }
  return copies;
}

/** A mirrored arc starts where its original ends. */
function shapeKey({ kind }: SketchEntity, points: readonly string[]): string {
  const ends = kind === "ellipse" ? [] : points.slice(-2).toSorted();
  return [kind, ...points.slice(0, points.length - ends.length), ...ends].join(" ");
}

/** The movements that lead to each point. */
function movementsByImage(
  constraints: readonly SketchConstraint[],
  entities: EntityMap,
): ReadonlyMap<string, readonly Movement[]> {
  const movements = new Map<string, Movement>();
  const byImage = new Map<string, Movement[]>();
  for (const constraint of constraints) {
    const copy = copyBy(constraint, entities);
    if (!copy) continue;
    const movement = movements.get(copy.movement) ?? new Map(copy.known);
    movements.set(copy.movement, movement);
    movement.set(copy.image, copy.source);
    addToList(byImage, copy.image, movement);
  }
  return byImage;
}

interface PointCopy {
  readonly source: string;
  readonly image: string;
  /** Names the movement. */
  readonly movement: string;
  /** Images and sources that need no constraint. */
  readonly known: readonly (readonly [image: string, source: string])[];
}

function copyBy({ kind, refs, value }: SketchConstraint, entities: EntityMap): PointCopy | undefined {
  const [source = "", image = "", by = "", to = ""] = refs;
  const movement = [kind, by, to, value].join(" ");
  if (kind === "translate") return { source, image, movement, known: [[to, by]] };
  if (kind === "rotate") return { source, image, movement, known: [[by, by]] };
  const axis = kind === "symmetric" ? entities.get(by) : undefined;
  if (axis?.kind !== "line") return undefined;
  return { source, image, movement, known: [axis.a, axis.b].map((end) => [end, end]) };
}
