/*
 * Gives back a value that `isFiniteNumber` accepts, otherwise the fallback, itself untested.
 */
import { isFiniteNumber } from "./value-tests.ts";

export const numberOr = (value: unknown, fallback: number): number => (isFiniteNumber(value) ? value : fallback);
