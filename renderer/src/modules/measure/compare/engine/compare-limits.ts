export const DEFAULT_TOLERANCE = 0.2;
/** The least that fields take. */
export const LEAST_TOLERANCE = 0.001;

export const SAMPLES = { minimum: 100, maximum: 500_000, default: 20_000 };
export const IOU_RESOLUTION = { minimum: 0, maximum: 400, default: 96 };
