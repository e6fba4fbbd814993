/*
 * Tests a blend along one straight edge that runs on over slight turns of the outline. Faceted
 * corners must be refused, a single slight bend must not. Both outlines turn by 0.002 to 0.1
 * radians somewhere, so directions alone can't tell them apart.
 */
import { expect, it } from "vitest";

import { blendBlock, roundedOff, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

type Corner = readonly [x: number, y: number];

/** 60 by 40 by 10; its corners of 4 have so many facets. */
const plate =
  (facets: number): MakeSolid =>
  (make) => {
    const corners = [
      [56, 4],
      [56, 36],
      [4, 36],
      [4, 4],
    ] as const;
    const outline = corners.flatMap(([x, y], corner) =>
      Array.from({ length: facets + 1 }, (_, step): Corner => {
        // Corner 0 sweeps from −90° to 0°. With 10 facets they turn by 9° among themselves, but
        // only by 4.5° (0.08 radians) where a straight side begins.
        const angle = ((corner - 1 + step / facets) * Math.PI) / 2;
        return [x + 4 * Math.cos(angle), y + 4 * Math.sin(angle)];
      }),
    );
    return make.prism(outline, 10);
  };

it.each<[BlendFields, facets: number, edge: string]>([
  [{ kind: "fillet", radius: 1 }, 10, "front#4|top"],
  [{ kind: "fillet", radius: 3 }, 12, "front#5|top"],
  [{ kind: "chamfer", distance: 1 }, 12, "front#5|top"],
  [{ kind: "chamfer", distance: 3 }, 10, "front#4|top"],
])("refuses %o of one long edge between corners of %i facets", async (fields, facets, edge) => {
  await expect(blendBlock(plate(facets), [edge], fields)).rejects.toThrow(
    /would run on round a faceted corner .* all edges around the face together/u,
  );
});

const bent: MakeSolid = (make) =>
  make.prism(
    [
      [0, 0],
      [30, -0.25],
      [60, 0],
      [60, 40],
      [0, 40],
    ],
    10,
  );

it("rounds an edge that bends a little", async () => {
  const { removed } = await blendBlock(bent, ["front#1|top"], { kind: "fillet", radius: 1 });
  // The named edge is only 30 long; 60 shows that the rounding passes the bend.
  expect(removed).toBeCloseTo(60 * roundedOff(1), 0);
});
