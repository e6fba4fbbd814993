/*
 * Gives components the current and pinned measurements, and renders them again on change.
 */
import { useSyncExternalStore } from "react";

import { shownMeasurements, subscribeMeasurements, type ShownMeasurements } from "../shown-measurements.ts";

/**
 * React compares snapshots by identity, so shownMeasurements must return the same object until
 * something changes.
 */
export const useMeasurements = (): ShownMeasurements => useSyncExternalStore(subscribeMeasurements, shownMeasurements);
