import { heal } from "./heal.ts";
import { plainSweeps } from "./plain-sweeps.ts";
import { readIges } from "./read-iges.ts";
import { removeFaces } from "./remove-faces.ts";
import { scale } from "./scale.ts";
import { splinedSweeps } from "./splined-sweeps.ts";
import { split } from "./split.ts";
import { writeIges } from "./write-iges.ts";

/** Each takes the library and plain data, and answers plain data. Its classes must stand in `wanted-classes.ts`. */
export const OPERATIONS = { heal, plainSweeps, readIges, removeFaces, scale, split, splinedSweeps, writeIges };
