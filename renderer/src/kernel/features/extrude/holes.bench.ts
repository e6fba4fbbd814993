import { expect, it } from "vitest";

import type { ExtrudeFeature } from "#foundation/feature-kinds/document/extrude.ts";
import { emptyModel } from "#test/kernel-context.ts";
import { solidMaker } from "#test/kernel-solids.ts";
import { compare } from "#test/measure.ts";
import { writtenSketch } from "#test/written-sketch.ts";

import { withArena } from "../../library/arena.ts";
import { listOfShapes } from "../../library/shapes.ts";
import { evaluateSketchFeature } from "../../sketches/evaluate-sketch.ts";

import { evaluateExtrude } from "./evaluate-extrude.ts";
