import { countedWithinCalls } from "./call-limit.ts";
import { isLibraryException, type FullOc } from "./full-oc.ts";
import { pack, unpack, type ShapeBytes } from "./shapes.ts";

const PRECISION = 1e-7;
const LARGEST_TOLERANCE = 0.01;

export interface Healing {
  /** Null when the library can't heal the shape, or not with so many calls. */
  readonly shape: ShapeBytes | null;
  readonly calls: number;
}

/** Closes gaps, mends tolerances and turns shells the right way round, as far as the library can. */
export function heal(oc: FullOc, bytes: ShapeBytes, mostCalls: number): Healing {
  const { result, calls } = countedWithinCalls(mostCalls, () => fixed(oc, bytes));
  return { shape: result, calls };
}

function fixed(oc: FullOc, bytes: ShapeBytes): ShapeBytes | null {
  const fix = new oc.ShapeFix_Shape_2(unpack(oc, bytes));
  fix.SetPrecision(PRECISION);
  fix.SetMaxTolerance(LARGEST_TOLERANCE);
  try {
    fix.Perform(new oc.Message_ProgressRange_1());
  } catch (error) {
    if (isLibraryException(error)) return null;
    throw error;
  }
  const healed = fix.Shape();
  return healed.IsNull() ? null : pack(oc, healed);
}
