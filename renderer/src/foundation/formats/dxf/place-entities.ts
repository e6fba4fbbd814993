/*
 * Flattens a drawing and its blocks into one list of entities in the drawing's coordinates. place
 * goes through records and has readEntity turn them into entities; at an INSERT it calls insert,
 * which finds the block and calls place again with the combined transform. Both share the
 * entities, the skipped counts and the number of placements, so that limit holds for the whole
 * drawing.
 */
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { DrawingEntity, ImportedDrawing } from "../drawings/drawing-entity.ts";

import { DxfError, dxfNumber, dxfPoint, dxfText, type DxfRecord } from "./dxf-records.ts";
import { angleAt, liesInPlane, objectTransform, OFF_THE_PLANE, readEntity } from "./read-entity.ts";
import { composed, IDENTITY_2D, mapVector, type Transform2D } from "./transform-2d.ts";

export interface DxfBlock {
  readonly base: Vec2;
  readonly records: readonly DxfRecord[];
}

/**
 * Also ends a block that inserts itself.
 */
const MAX_DEPTH = 8;
/** Blocks within blocks multiply: a few lines can ask for more than any memory holds. */
const MAX_PLACEMENTS = 1_000_000;
/** A long polyline counts as many entities. */
const PAIRS_PER_PLACEMENT = 20;

/** The entities, with those of inserted blocks in the place of each INSERT. */
export function placeEntities(
  drawing: readonly DxfRecord[],
  blocks: ReadonlyMap<string, DxfBlock>,
): Pick<ImportedDrawing, "entities" | "skipped" | "warnings"> {
  const entities: DrawingEntity[] = [];
  const skipped = new Map<string, number>();
  // A set, so an INSERT inside a block that is placed many times warns once.
  const arrays = new Set<DxfRecord>();
  let placements = 0;

  const skip = ({ type }: DxfRecord, reason: string): void => {
    const label = reason === "" ? type : `${type} (${reason})`;
    skipped.set(label, (skipped.get(label) ?? 0) + 1);
  };

  const insert = (record: DxfRecord, world: Transform2D, depth: number): void => {
    if (depth >= MAX_DEPTH) return skip(record, "nested too deeply");
    const block = blocks.get(dxfText(record, 2));
    if (!block) return skip(record, "missing block");
    if (!liesInPlane(record)) return skip(record, OFF_THE_PLANE);
    if (dxfNumber(record, 70) > 1 || dxfNumber(record, 71) > 1) arrays.add(record);
    place(block.records, composed(objectTransform(record, world), insertion(record, block.base)), depth + 1);
  };

  const place = (records: readonly DxfRecord[], world: Transform2D, depth: number): void => {
    for (const [index, record] of records.entries()) {
      // Records outside blocks are bounded by the file itself and aren't counted. In a block, a
      // polyline of 200 pairs counts as 10 and a line of 8 pairs as 1.
      if (depth > 0) placements += Math.max(1, record.pairs.length / PAIRS_PER_PLACEMENT);
      if (placements > MAX_PLACEMENTS)
        throw new DxfError("The drawing's blocks expand to more than a million entities");
      // The vertices were already read with the polyline they follow.
      if (record.type === "VERTEX" || record.type === "SEQEND" || record.type === "") continue;
      // The frame and title block of the printed sheet would land on the part.
      if (dxfNumber(record, 67) === 1) skip(record, "paper space");
      else if (record.type === "INSERT") insert(record, world, depth);
      else {
        const entity = readEntity(record, verticesAfter(records, index), world);
        const layer = dxfText(record, 8);
        // A text instead of an entity is the reason for skipping it; an empty one leaves just the
        // type as the label.
        if (typeof entity === "string") skip(record, entity);
        else entities.push(layer === "" ? entity : { ...entity, layer });
      }
    }
  };

  place(drawing, IDENTITY_2D, 0);
  const warnings = [...arrays].map(
    (record) => `Block "${dxfText(record, 2)}" is inserted as an array; only the first copy is imported`,
  );
  return { entities, skipped, warnings };
}

/**
 * The run of VERTEX records straight after this one; empty for a record that has none.
 */
function verticesAfter(records: readonly DxfRecord[], index: number): readonly DxfRecord[] {
  let end = index + 1;
  while (records[end]?.type === "VERTEX") end++;
  return records.slice(index + 1, end);
}

function insertion(record: DxfRecord, base: Vec2): Transform2D {
  const rotation = angleAt(record, 50);
  const turned: Transform2D = {
    ...IDENTITY_2D,
    x: rotate2([dxfNumber(record, 41, 1), 0], rotation),
    y: rotate2([0, dxfNumber(record, 42, 1)], rotation),
  };
  // Moves the origin so that the block's base lands on the insertion point. With base 2, 1, scale
  // 3, no rotation and insertion at 10, 10, the origin is 4, 7, and the base goes to 6 + 4, 3 + 7.
  return { ...turned, origin: sub2(dxfPoint(record, 10), mapVector(turned, base)) };
}
