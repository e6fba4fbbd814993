import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";

/** The length of an arrow that can be grabbed however small its value is, in millimetres. */
export const HANDLE_REACH = 8;

/** A typed or dragged value as a size that can be built. */
export const positiveSize = (value: number, least = MIN_FEATURE_SIZE): number =>
  Number.isFinite(value) ? Math.max(least, Math.abs(value)) : least;
