/*
 * Holds checkpoints by hash and counts how many of them use each shape. A shape is weighed once,
 * when its first checkpoint comes in, and handed to the onFree callback when its last one goes.
 * The order of the entry map doubles as the order of use, which eviction follows from the oldest
 * on.
 */
import type { TopoDS_Shape } from "#kernel/library/oc.ts";

import { shapesOf, type Checkpoint } from "./checkpoint.ts";

/**
 * Measured against the estimate below: a shape of 10 faces counts as 4096 + 61440 = 65536 bytes,
 * so 4096 such shapes fill the budget.
 */
const DEFAULT_BUDGET_BYTES = 256 * 1024 * 1024;
const MAX_ENTRIES = 1000;

/** What a shape weighs in the library's memory, roughly. */
const shapeBytes = (faces: number): number => 4096 + 6144 * faces;

interface HeldShape {
  /** How many checkpoints use it. */
  uses: number;
  readonly faces: number;
}

export interface CheckpointCacheStats {
  readonly entries: number;
  readonly shapes: number;
  readonly faces: number;
  readonly bytes: number;
  readonly budgetBytes: number;
  readonly evicted: number;
}

/** Keeps the states of earlier rebuilds, and alone decides how long their shapes live. */
export class CheckpointCache {
  /** From the least to the most recently used. */
  readonly #entries = new Map<string, Checkpoint>();
  readonly #shapes = new Map<TopoDS_Shape, HeldShape>();
  readonly #onFree: (shape: TopoDS_Shape) => void;
  readonly #budgetBytes: number;
  #bytes = 0;
  #faces = 0;
  #evicted = 0;

  constructor(onFree: (shape: TopoDS_Shape) => void, budgetBytes = DEFAULT_BUDGET_BYTES) {
    this.#onFree = onFree;
    this.#budgetBytes = budgetBytes;
  }

  has(hash: string): boolean {
    return this.#entries.has(hash);
  }

  get(hash: string): Checkpoint | undefined {
    const checkpoint = this.#entries.get(hash);
    if (checkpoint) this.#markUsed(checkpoint);
    return checkpoint;
  }

  /** Whether a cached checkpoint keeps the shape alive. */
  holds(shape: TopoDS_Shape): boolean {
    return this.#shapes.has(shape);
  }

  put(checkpoint: Checkpoint): void {
    // A hash that is already held must not count its shapes again, or their uses would never get
    // back to zero.
    if (!this.#entries.has(checkpoint.hash)) {
      for (const [shape, faces] of shapesOf(checkpoint)) {
        const held = this.#shapes.get(shape);
        if (held) {
          held.uses += 1;
          continue;
        }
        this.#shapes.set(shape, { uses: 1, faces });
        this.#bytes += shapeBytes(faces);
        this.#faces += faces;
      }
    }
    // The checkpoint held earlier stays, because its shapes are the ones that were counted.
    this.#markUsed(this.#entries.get(checkpoint.hash) ?? checkpoint);
  }

  /** Drops the least recently used checkpoints until the limits hold, but none of those to keep. */
  evict(keep: ReadonlySet<string>): number {
    let count = 0;
    for (const hash of this.#entries.keys()) {
      // Checked again before each removal; if the entries to keep exceed the limits by themselves,
      // the cache stays over them.
      if (this.#bytes <= this.#budgetBytes && this.#entries.size <= MAX_ENTRIES) break;
      if (keep.has(hash)) continue;
      this.#remove(hash);
      count += 1;
    }
    this.#evicted += count;
    return count;
  }

  drop(isUnwanted: (checkpoint: Checkpoint) => boolean): void {
    for (const [hash, checkpoint] of this.#entries) if (isUnwanted(checkpoint)) this.#remove(hash);
  }

  clear(): void {
    for (const hash of this.#entries.keys()) this.#remove(hash);
  }

  stats(): CheckpointCacheStats {
    const bytes = this.#bytes;
    const faces = this.#faces;
    const budgetBytes = this.#budgetBytes;
    const evicted = this.#evicted;
    return { entries: this.#entries.size, shapes: this.#shapes.size, faces, bytes, budgetBytes, evicted };
  }

  #markUsed(checkpoint: Checkpoint): void {
    // Setting an existing key would leave it in its old place, so it is deleted first to move to
    // the end.
    this.#entries.delete(checkpoint.hash);
    this.#entries.set(checkpoint.hash, checkpoint);
  }

  #remove(hash: string): void {
    const checkpoint = this.#entries.get(hash);
    if (!checkpoint) return;
    this.#entries.delete(hash);
    for (const shape of shapesOf(checkpoint).keys()) {
      const held = this.#shapes.get(shape);
      // Going from 2 uses to 1 keeps the shape; going from 1 to 0 frees it.
      if (!held || --held.uses > 0) continue;
      this.#shapes.delete(shape);
      this.#bytes -= shapeBytes(held.faces);
      this.#faces -= held.faces;
      // Called after the bookkeeping, so holds() already denies the shape by then.
      this.#onFree(shape);
    }
  }
}
