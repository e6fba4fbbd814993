/*
 * Draws a mixed list of batches, each kind with its own shader program and inputs. The segments of
 * all lines are staged and uploaded in a first pass over the list, and a second pass draws in list
 * order, so that later batches blend over earlier ones. The caller's `writeDepth` reaches only
 * batches without a kind.
 */
import type { DrawBatch, FlatBatch, MeshRangeBatch, RenderFrame } from "../frame.ts";
import type { DrawState } from "../graphics/draw-state.ts";
import { ON_SURFACES, OVER_EVERYTHING } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { INPUT } from "../graphics/vertex-feed.ts";

import { drawImage } from "./images.ts";
import { drawLines } from "./lines.ts";
import { planeDepthSlope } from "./plane-depth-slope.ts";
import { isClipped } from "./view.ts";

/** Draws in the order of the list. Only plain geometry can hide what comes later, and only when `writeDepth` says so. */
export function drawBatchList(
  graphics: Graphics,
  frame: RenderFrame,
  list: readonly DrawBatch[],
  writeDepth: boolean,
): void {
  const { floats } = graphics;
  floats.clearStaged();
  // Staging them all before the first draw lets a single uploadStaged call serve the whole list.
  for (const batch of list) if (batch.kind === "lines") floats.stage(batch.segments);
  floats.uploadStaged();
  for (const batch of list) {
    switch (batch.kind) {
      case "lines":
        drawLines(graphics, frame, batch);
        break;
      case "meshRange":
        drawMeshRange(graphics, frame, batch);
        break;
      case "image":
        drawImage(graphics, frame, batch);
        break;
      case undefined:
        drawFlat(graphics, frame, batch, writeDepth);
        break;
    }
  }
}

function drawMeshRange(
  { programs: { solid }, states, vertices }: Graphics,
  frame: RenderFrame,
  batch: MeshRangeBatch,
): void {
  states.use(batch.depthTest ? ON_SURFACES : OVER_EVERYTHING);
  solid.use();
  solid.flag("uClipEnabled", isClipped(frame, batch));
  solid.colour("uColor", batch.color);
  // Uniforms keep their values between draws, so the hatch is switched off explicitly.
  solid.flag("uHatch", false);
  vertices.input(INPUT.position, 3, batch.positions);
  vertices.place(batch);
  // Three indices make a triangle: starting at triangle 5 with a count of 2 draws 6 indices from
  // index 15 on.
  vertices.drawMesh(batch.indices, 3 * batch.firstTriangle, 3 * batch.triangleCount);
}

/**
 * Copies the state, so the shared constants stay as they are for draws that mustn't write depth.
 */
const writing = (state: DrawState): DrawState => ({ ...state, writeDepth: true });
const SOLID_ON_SURFACES = writing(ON_SURFACES);
const SOLID_OVER_EVERYTHING = writing(OVER_EVERYTHING);

function drawFlat(
  { programs: { flat }, states, vertices }: Graphics,
  frame: RenderFrame,
  batch: FlatBatch,
  writeDepth: boolean,
): void {
  // drawVertices would skip an empty batch too, but only after counting a draw call.
  if (batch.positions.length === 0) return;
  if (writeDepth) states.use(batch.depthTest ? SOLID_ON_SURFACES : SOLID_OVER_EVERYTHING);
  else states.use(batch.depthTest ? ON_SURFACES : OVER_EVERYTHING);
  flat.use();
  flat.flag("uClipEnabled", isClipped(frame, batch));
  // Without a plane the slope is set to zero, or the value of an earlier batch would remain.
  const [across, up] = batch.plane ? planeDepthSlope(frame.viewProj, batch.plane) : [0, 0];
  flat.pair("uDepthSlope", across, up);
  vertices.input(INPUT.position, 3, batch.positions);
  vertices.input(INPUT.color, 4, batch.colors);
  // Positions come in threes, so 9 numbers make 3 vertices, and each needs four numbers in
  // `colors`.
  vertices.drawVertices(batch.positions.length / 3, batch.mode);
}
