import { isMovedBody, type MovedReference } from "#foundation/model/references/follow-references.ts";
import { isDeleted } from "#kernel/library/arena.ts";
import type { BodyRecord, FeatureOrder } from "#kernel/model/evaluation-state.ts";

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
  /** Names of faces depend on which steps come before which others. */
  readonly steps: FeatureOrder;
  /** Steps that name no body take the one that was touched last. */
  readonly lastBefore: string | undefined;
  readonly createdBefore: number;
  /** One for each part, as of the changes; an undefined change takes something out. */
  readonly reads: readonly MapReads<unknown>[];
  readonly changes: readonly Changes[];
  readonly shapes: readonly BodyRecord["shape"][];
  /** Bodies that it took out of the order, or put at its end. */
  readonly moved: ReadonlySet<string>;
  readonly putLast: readonly string[];
  readonly created: number;
  readonly warning: string | undefined;
  readonly movedReferences: readonly MovedReference[] | undefined;
}

/** The key is that of equal steps. */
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
  readonly #deeds = new Map<string, Deed>();
  /** Of the steps as they were once, whether those that are left still follow each other in the same order. */
  readonly #ordered = new Map<FeatureOrder, boolean>();

  /** Runs the step, or does again what it did. */
  async apply(
    { id, key, keyWith }: StepToApply,
    rebuild: RebuildState,
    before: Checkpoint | undefined,
    run: () => void | Promise<void>,
  ): Promise<void> {
    const { state, warnings, movedReferences } = rebuild;
    const known = this.#deeds.get(id);
    const isKnown = known?.key === key || known?.keyWhenFollowed === key;
    if (known && isKnown && this.#isInOrder(known.steps, state.featureOrder) && isStillSo(known, rebuild)) {
      const moved = known.key === key ? known.movedReferences : known.movedReferences?.filter(isMovedBody);
      if (moved && moved.length > 0) movedReferences.set(id, moved);
      return repeat(known, id, rebuild);
    }
    const [orderBefore, createdBefore] = [[...state.order], state.createdCount];
    rebuild.touched.clear();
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
    const touched = new Set(rebuild.touched);
    this.#deeds.set(id, {
      key,
      // The warning may be about a reference that is as good as new then.
      keyWhenFollowed: moved && warning === undefined ? keyWith(moved) : key,
      steps: state.featureOrder,
      lastBefore: orderBefore.at(-1),
      createdBefore,
      reads,
      changes,
      shapes: changed.flatMap(({ shape, instance }) => (instance ? [shape, instance.sourceShape] : [shape])),
      moved: new Set(orderBefore.filter((body) => touched.has(body) || !state.order.includes(body))),
      putLast: state.order.filter((body) => touched.has(body)),
      created: state.createdCount - createdBefore,
      warning,
      movedReferences: moved,
    });
  }

  #isInOrder(before: FeatureOrder, now: FeatureOrder): boolean {
    let isInOrder = this.#ordered.get(before);
    if (isInOrder === undefined) {
      const places = [...now.keys()].flatMap((id) => before.get(id) ?? []);
      isInOrder = places.every((place, index) => index === 0 || place > (places[index - 1] ?? 0));
      this.#ordered.set(before, isInOrder);
    }
    return isInOrder;
  }

  /** Forgets steps that are gone, and what can't be done again since its shapes are. */
  prune(steps: FeatureOrder): void {
    this.#ordered.clear();
    for (const [id, { shapes }] of this.#deeds) if (!steps.has(id) || shapes.some(isDeleted)) this.#deeds.delete(id);
  }

  clear(): void {
    this.#deeds.clear();
  }
}

const mapsOf = ({ watched }: RebuildState): readonly WatchedMap<unknown>[] => PARTS.map((part) => watched[part]);

function isStillSo({ lastBefore, created, createdBefore, reads, shapes }: Deed, rebuild: RebuildState): boolean {
  const { order, createdCount } = rebuild.state;
  return (
    // New bodies are coloured and named by their number.
    (created === 0 || createdBefore === createdCount) &&
    lastBefore === order.at(-1) &&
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

function repeat({ changes, moved, putLast, created, warning }: Deed, id: string, rebuild: RebuildState): void {
  for (const [index, map] of mapsOf(rebuild).entries()) {
    for (const [key, value] of changes[index] ?? []) {
      if (value === undefined) map.delete(key);
      else map.put(key, value);
    }
  }
  rebuild.state.order = [...rebuild.state.order.filter((body) => !moved.has(body)), ...putLast];
  rebuild.state.createdCount += created;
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
