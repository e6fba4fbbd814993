import { isMovedBody, type MovedReference } from "#foundation/model/references/follow-references.ts";

import { isDeleted } from "../library/arena.ts";
import type { BodyRecord, FeatureOrder } from "../model/evaluation-state.ts";

import { sameMembers, type Checkpoint, type RebuildState } from "./checkpoint.ts";
import type { MapReads, WatchedMap } from "./watched-map.ts";

/** The parts of the model that steps read and change by key. */
const PARTS = ["bodies", "sketches", "sketchFeatures", "sketchRegions", "datums", "placements"] as const;

type Changes = ReadonlyMap<string, unknown>;

/** What a step did, and all that this depended on. */
interface Deed {
  readonly key: string;
  /** That of the step once its references are up to date, with which it would do the same. */
  readonly keyWhenFollowed: string;
  readonly orderBefore: readonly string[];
  readonly createdBefore: number;
  /** One for each part, as of the changes; an undefined change takes something out. */
  readonly reads: readonly MapReads<unknown>[];
  readonly changes: readonly Changes[];
  readonly shapes: readonly BodyRecord["shape"][];
  readonly order: readonly string[];
  readonly createdCount: number;
  readonly warning: string | undefined;
  readonly moved: readonly MovedReference[] | undefined;
}

/** The key is that of equal steps after steps with the same ids. */
export interface StepToApply {
  readonly id: string;
  readonly key: string;
  readonly keyWith: (moved: readonly MovedReference[]) => string;
}

/**
 * Remembers for each step what it did last, and on what that depended. After an edit of an earlier step it spares all
 * those that have nothing to do with it, such as the steps of other bodies.
 */
export class StepMemory {
  private readonly deeds = new Map<string, Deed>();

  /** Runs the step, or does again what it did. */
  async apply(
    { id, key, keyWith }: StepToApply,
    rebuild: RebuildState,
    before: Checkpoint | undefined,
    run: () => void | Promise<void>,
  ): Promise<void> {
    const { state, warnings, movedReferences } = rebuild;
    const known = this.deeds.get(id);
    if (known && (known.key === key || known.keyWhenFollowed === key) && isStillSo(known, rebuild)) {
      const moved = known.key === key ? known.moved : known.moved?.filter(isMovedBody);
      if (moved && moved.length > 0) movedReferences.set(id, moved);
      return repeat(known, id, rebuild);
    }
    const [orderBefore, createdBefore] = [[...state.order], state.createdCount];
    const maps = mapsOf(rebuild);
    for (const map of maps) map.watch();
    let reads: readonly MapReads<unknown>[] = [];
    try {
      await run();
    } finally {
      reads = maps.map((map) => map.endWatch());
    }
    const changes = PARTS.map((part, index) => changesOf(before?.[part], maps[index], reads[index]));
    const changed = [...state.bodies.values()].filter((body) => changes[0]?.has(body.id));
    const [warning, moved] = [warnings.get(id), movedReferences.get(id)];
    this.deeds.set(id, {
      key,
      // The warning may be about a reference that is as good as new then.
      keyWhenFollowed: moved && warning === undefined ? keyWith(moved) : key,
      orderBefore,
      createdBefore,
      reads,
      changes,
      shapes: changed.flatMap(({ shape, instance }) => (instance ? [shape, instance.sourceShape] : [shape])),
      order: [...state.order],
      createdCount: state.createdCount,
      warning,
      moved,
    });
  }

  /** Forgets steps that are gone, and what can't be done again since its shapes are. */
  prune(steps: FeatureOrder): void {
    for (const [id, { shapes }] of this.deeds) if (!steps.has(id) || shapes.some(isDeleted)) this.deeds.delete(id);
  }

  clear(): void {
    this.deeds.clear();
  }
}

const mapsOf = ({ watched }: RebuildState): readonly WatchedMap<unknown>[] => PARTS.map((part) => watched[part]);

function isStillSo({ orderBefore, createdBefore, reads, shapes }: Deed, rebuild: RebuildState): boolean {
  const { order, createdCount } = rebuild.state;
  return (
    createdBefore === createdCount &&
    orderBefore.length === order.length &&
    orderBefore.every((id, index) => id === order[index]) &&
    !shapes.some(isDeleted) &&
    mapsOf(rebuild).every((map, index) => {
      const read = reads[index];
      return (
        !!read &&
        (!read.isWhole || map.size === read.entries.size) &&
        [...read.entries].every(([key, value]) => isSame(map.get(key), value))
      );
    })
  );
}

function repeat({ changes, order, createdCount, warning }: Deed, id: string, rebuild: RebuildState): void {
  for (const [index, map] of mapsOf(rebuild).entries()) {
    for (const [key, value] of changes[index] ?? []) {
      if (value === undefined) map.delete(key);
      else map.put(key, value);
    }
  }
  rebuild.state.order = [...order];
  rebuild.state.createdCount = createdCount;
  if (warning !== undefined) rebuild.warnings.set(id, warning);
}

function changesOf(
  before: ReadonlyMap<string, unknown> | undefined,
  after: WatchedMap<unknown> | undefined,
  reads: MapReads<unknown> | undefined,
): Changes {
  const changes = new Map<string, unknown>();
  for (const key of [...(reads?.entries.keys() ?? []), ...(reads?.written ?? [])]) {
    const value = after?.get(key);
    if (!isSame(before?.get(key), value)) changes.set(key, value && after?.copy(value));
  }
  return changes;
}

const isSame = (a: unknown, b: unknown): boolean =>
  a === b || (typeof a === "object" && typeof b === "object" && !!a && !!b && sameMembers(a, b));
