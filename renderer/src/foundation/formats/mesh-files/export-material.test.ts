/*
 * Checks how a body's colour, its face styles and its appearance steps combine into export
 * materials. One body with two styled faces goes through exportBodiesWithMaterials with different
 * steps.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { exportBodiesWithMaterials } from "./export-material.ts";

/**
 * The look is spread last, so a step without one names neither material nor opacity.
 */
const paint = (look: object): FeatureRecord => ({
  id: "",
  name: "",
  kind: "setAppearance",
  suppressed: false,
  bodyId: "a",
  ...look,
});

it("gives bodies and their faces the materials that the appearance steps say", () => {
  const nothing = new Uint32Array();
  const mesh = { positions: new Float32Array(), normals: new Float32Array(), indices: nothing, triangleFaces: nothing };
  // One face changes just the colour and the other just the material, to show that each falls back
  // to the body on its own.
  const faceStyles = { top: { color: "#111111" }, side: { material: "glass-clear" } };
  const body = { id: "a", name: "Lid", createdBy: "", color: "#222222", mesh, faces: [], faceStyles };
  const lookOf = (...features: readonly FeatureRecord[]) => exportBodiesWithMaterials([body], features)[0];

  const silk = { name: "PLA silk", opacity: 0.5, metallic: 0, roughness: 0.3, clearcoat: 0.35 };
  const glass = { name: "Glass clear", opacity: 0.5, metallic: 0, roughness: 0.02, transmission: 0.95 };
  const look = lookOf(paint({ material: "pla-silk", opacity: 0.5 }));
  // toEqual also fails on additional values, so this proves that usual ones such as transmission 0
  // are left out.
  expect(look?.material).toEqual({ ...silk, color: "#222222" });
  expect(look?.faceMaterials?.get("top")).toEqual({ ...silk, color: "#111111" });
  expect(look?.faceMaterials?.get("side")).toMatchObject({ ...glass, color: "#F4F8F9" });
  // The later step replaces the earlier one as a whole: its missing material and opacity return to
  // plastic and 1.
  expect(lookOf(paint({ material: "pla-silk", opacity: 0.5 }), paint({}))?.material).toEqual({
    name: "Plastic",
    color: "#222222",
    opacity: 1,
    metallic: 0,
    roughness: 0.6,
  });
});
