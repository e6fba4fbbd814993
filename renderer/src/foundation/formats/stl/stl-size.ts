import { binaryStlSize } from "./binary-stl.ts";

// What the text around the names and numbers takes, and numbers of usual length.
const TEXT_PER_TRIANGLE = 262;
const TEXT_PER_SOLID = 40;

/** About how many bytes a file will have. */
export const estimateStlSize = (triangles: number, format: "binary" | "ascii", solids = 1): number =>
  format === "ascii" ? TEXT_PER_TRIANGLE * triangles + TEXT_PER_SOLID * solids : binaryStlSize(triangles);
