/*
 * Holds the fields that picture steps share, with the checks and sums that go with them. A step
 * kind calls checkPicture for the identity and size, checkLook for the turn and opacity, and adds
 * checks for its own fields. The height isn't stored but follows from the width.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";

import { MIN_OPACITY, type FeatureRecord } from "../../document/project-document.ts";
import type { FieldChecks } from "../field-checks.ts";

/** What steps with a picture have in common. */
export interface PlacedPicture extends FeatureRecord {
  /** Names the picture among those of the project. */
  readonly imageId: string;
  readonly fileName: string;
  readonly pixelWidth: number;
  readonly pixelHeight: number;
  /** In millimetres; the height follows the pixels. */
  readonly width: number;
  /** In degrees, anticlockwise. */
  readonly rotation: number;
  readonly opacity: number;
}

export const clampImageOpacity = (opacity: number): number => clamp(opacity, MIN_OPACITY, 1);

/**
 * A width of 100 with 800 by 600 pixels gives 100 * 600 / 800 = 75. The division relies on
 * checkPicture having refused a pixelWidth of 0.
 */
export const imageHeightOf = ({
  width,
  pixelWidth,
  pixelHeight,
}: Pick<PlacedPicture, "width" | "pixelWidth" | "pixelHeight">): number => (width * pixelHeight) / pixelWidth;

const isPositive = (value: unknown): boolean => isFiniteNumber(value) && value > 0;
export const isUv = (value: unknown): boolean =>
  Array.isArray(value) && value.length === 2 && value.every(isFiniteNumber);

export function checkPicture(check: FieldChecks): void {
  check.that("imageId", (id) => isString(id) && id !== "", "expected a non-empty string");
  check.str("fileName");
  for (const size of ["pixelWidth", "pixelHeight", "width"]) check.that(size, isPositive, "expected a positive number");
}

export function checkLook(check: FieldChecks): void {
  check.num("rotation");
  // The message spells out the lower bound, so a change of MIN_OPACITY has to be repeated in it.
  check.that(
    "opacity",
    (opacity) => isFiniteNumber(opacity) && opacity >= MIN_OPACITY && opacity <= 1,
    "expected a number from 0.05 to 1",
  );
}
