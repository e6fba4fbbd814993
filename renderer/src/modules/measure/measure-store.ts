/*
 * Holds the pinned measurements and the points being placed, apart from the document. Pins are
 * compared by the key of their refs when added, but found by their own id afterwards. Changes go
 * through `set` with new arrays and objects, so a former state stays intact for whoever still
 * holds it.
 */
import { createStore } from "#store/observable.ts";

import { measureRefsKey, type MeasureRef, type PointRef } from "./measurement/measure-ref.ts";

/** A measurement that stays in the panel and in the project. */
export interface MeasurePin {
  /** Not saved. */
  readonly id: string;
  readonly refs: readonly MeasureRef[];
  readonly showInViewport: boolean;
}

interface MeasureState {
  readonly pins: readonly MeasurePin[];
  /** At most two. */
  readonly points: readonly PointRef[];
  /** Clicks in the view place points. */
  readonly pointMode: boolean;
  readonly pin: (refs: readonly MeasureRef[]) => void;
  readonly unpin: (id: string) => void;
  readonly toggleOverlay: (id: string) => void;
  readonly setPins: (pins: readonly MeasurePin[]) => void;
  /** A third one begins a new pair. */
  readonly addPoint: (point: PointRef) => void;
  readonly setPointMode: (on: boolean) => void;
}

/**
 * Counts up for the whole session and is not reset by removing or replacing pins, so ids from
 * `newPin` do not repeat.
 */
let pinCount = 0;

export const newPin = (refs: readonly MeasureRef[], showInViewport = true): MeasurePin => ({
  id: `m${(pinCount += 1)}`,
  refs,
  showInViewport,
});

export const measureStore = createStore<MeasureState>((set, get) => ({
  pins: [],
  points: [],
  pointMode: false,
  pin(refs) {
    const { pins } = get();
    // The key depends on order, so A to B and B to A can both be pinned, while the same refs in
    // the same order are ignored, as is an empty list.
    const key = measureRefsKey(refs);
    if (refs.length === 0 || pins.some((pin) => measureRefsKey(pin.refs) === key)) return;
    set({ pins: [...pins, newPin(refs)] });
  },
  unpin: (id) => set({ pins: get().pins.filter((pin) => pin.id !== id) }),
  toggleOverlay(id) {
    const at = get().pins.findIndex((pin) => pin.id === id);
    // For an unknown id `at` is -1 and this reads undefined. The check below matters because
    // `with(-1, …)` would replace the last pin.
    const pin = get().pins[at];
    if (pin) set({ pins: get().pins.with(at, { ...pin, showInViewport: !pin.showInViewport }) });
  },
  setPins: (pins) => set({ pins }),
  addPoint: (point) => set(({ points }) => ({ points: points.length < 2 ? [...points, point] : [point] })),
  // Switching on keeps points that are already there; switching off clears them, and the selection
  // is measured again.
  setPointMode: (pointMode) => set(pointMode ? { pointMode } : { pointMode, points: [] }),
}));
