/*
 * Writes the same two boxes as COLLADA and as GLB and has independent tools judge the files:
 * xmllint and assimp the first, the glTF validator the second. The COLLADA test is skipped where
 * its tools are lacking.
 */
import { validateBytes } from "gltf-validator";
import { expect, it } from "vitest";

import { lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { writeColladaMeshes } from "../collada/write-collada.ts";
import { writeGlbMeshes } from "../gltf/write-link-glb.ts";

/**
 * The ampersand has to be escaped in XML, and "red" is not in #RRGGBB form, so it must come out as
 * the fallback grey.
 */
const PARTS = [
  { name: "A&B", color: "#ff8000", mesh: boxBody("a", [0, 0, 0], [0.1, 0.2, 0.3]).mesh },
  { name: "Zwei", color: "red", mesh: boxBody("b", [-0.123_456_789, 0, 0], [0, 0.1, 0.1]).mesh },
];

it.skipIf(lacksJudge("assimp-utils", "libxml2-utils"))("writes COLLADA that other programs read in full", () => {
  const text = writeColladaMeshes(PARTS, "arm");
  const file = judgedFile("arm.dae", text);
  runJudge("xmllint", "--noout", file);
  const info = runJudge("assimp", "info", file);
  expect(info).toMatch(/Meshes:\s+2/u);
  // Two boxes of 12 triangles each.
  expect(info).toMatch(/Faces:\s+24/u);
  // It turns Z up into Y up.
  expect(info).toMatch(/Minimum point\s+\(-0\.123457 0\.000000 -0\.200000\)/u);
  expect(text).toContain("<color>1 0.502 0 1</color>");
  expect(text).toContain("<color>0.7059 0.7059 0.7059 1</color>");
  expect(text).toContain('name="A&amp;B"');
});

it("writes a sound GLB with each part in its colour", async () => {
  const bytes = writeGlbMeshes(PARTS, "arm");
  const { issues } = await validateBytes(bytes);
  // Severity 0 is an error and 1 a warning; milder messages are let through.
  expect(issues.messages.filter(({ severity }) => severity < 2)).toEqual([]);
  // The length of the JSON chunk stands at byte 12 and its text begins at byte 20.
  const json = JSON.parse(
    new TextDecoder().decode(bytes.subarray(20, 20 + new DataView(bytes.buffer).getUint32(12, true))),
  );
  expect(json.materials.map((material: object) => Object(material).name)).toEqual(["A&B", "Zwei"]);
  expect(json.materials[0].pbrMetallicRoughness.baseColorFactor).toEqual([1, 128 / 255, 0, 1]);
  expect(json.meshes[0].primitives).toHaveLength(2);
});
