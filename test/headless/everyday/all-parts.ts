import { BOXES } from "./boxes.ts";
import type { EverydayPart } from "./everyday-part.ts";
import { HARDWARE } from "./hardware.ts";
import { ROUND_PARTS } from "./round-parts.ts";
import { SPLINE_PARTS } from "./spline-parts.ts";
import { TURNED_PARTS } from "./turned-parts.ts";

/** A new family of parts is a file beside this one, and a line here. */
export const EVERYDAY_PARTS: readonly EverydayPart[] = [
  BOXES, //
  HARDWARE,
  ROUND_PARTS,
  SPLINE_PARTS,
  TURNED_PARTS,
].flat();
