import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

/** What the tool and the card call an emboss's values. */
export const embossLabels = (depth: number, { signature: { surface } }: FaceRef) => ({
  depth: depth < 0 ? "Engrave depth" : "Emboss height",
  rotation: surface === "plane" ? "Rotation" : "Around axis",
  shift: surface === "cone" ? "Along slant" : "Along axis",
});
