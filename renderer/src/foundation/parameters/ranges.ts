/** Range ends are often computed: what rounding adds to them must not put a value outside its range. */
export const RANGE_TOLERANCE = 1e-9;
