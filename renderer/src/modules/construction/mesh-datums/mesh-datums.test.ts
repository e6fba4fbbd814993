/*
 * Checks what is measured on a reference mesh, first by clicks and requests directly and then
 * through a background worker. The mesh is a generated shaft whose triangle and vertex numbers can
 * be worked out, so exact indices and messages can be expected. A played worker answers or fails
 * at the moment a test chooses, which makes the order of events certain. The tests share the
 * document store, so the tool is cancelled after each one.
 */
import { afterEach, expect, it, onTestFinished } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { resolveMeshDatumRef } from "#interface/agent-api/features/mesh-datum-resolver.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { isFeatureTool } from "#store/tools/active-tool.ts";
import { acceptDraftPick } from "#store/tools/draft-tools.ts";
import { near } from "#test/support/values/near.ts";

import { newAxisDraft } from "../axes/draft.ts";
import { constructionModule } from "../construction-module.ts";
import { newPlaneDraft } from "../planes/draft.ts";

import { BackgroundSurveys, type SurveyWorker } from "./background-surveys.ts";
import { surveyMesh, type FindingKind } from "./survey-mesh.ts";

installModules([constructionModule]);

/** A shaft of radius 10 and length 40 about (100, 0), as loose triangles: first one without area, then one of the top. */
function shaft(sides: number, bands = 1): ReferenceMesh {
  const at = (side: number, z: number): Vec3 => {
    // The remainder brings the last side back to angle 0, so the shaft closes with exactly equal
    // corners and not with rounded ones.
    const angle = (2 * Math.PI * (side % sides)) / sides;
    return [10 * Math.cos(angle), 10 * Math.sin(angle), z];
  };
  // Triangle 0 has the same corner twice and so no area.
  const corners: Vec3[] = [at(0, 0), at(0, 0), at(1, 0)];
  for (let side = 0; side < sides; side++) {
    // One triangle of the top and one of the bottom, wound in opposite ways so that both face
    // outwards. For side 0 they are triangles 1 and 2, and the walls begin at triangle 3.
    corners.push([0, 0, 40], at(side, 40), at(side + 1, 40), [0, 0, 0], at(side + 1, 0), at(side, 0));
    for (let band = 0; band < bands; band++) {
      const [low, high] = [(40 * band) / bands, (40 * (band + 1)) / bands];
      corners.push(at(side, low), at(side + 1, low), at(side + 1, high));
      corners.push(at(side, low), at(side + 1, high), at(side, high));
    }
  }
  const positions = Float32Array.from(corners.flat());
  // Each corner has a vertex of its own, numbered in order, so neighbouring triangles share
  // positions but no indices.
  const arrays = { positions, normals: positions, indices: Uint32Array.from(corners.keys()) };
  const place = { min: [-10, -10, 0], max: [10, 10, 40], transform: { dx: 100, dy: 0, dz: 0 } } as const;
  return { id: "scan", name: "Scan", fileName: "scan.stl", hidden: false, ...arrays, ...place };
}

/**
 * The ray meets triangle 1 of the top at (8, 0.5) in the shaft's own coordinates. Its nearest
 * corner there is (10, 0), which is vertex 4.
 */
const ON_TOP = { kind: "mesh", meshId: "scan", ray: { origin: [108, 0.5, 90], direction: [0, 0, -1] } } as const;
const ON_WALL = { kind: "mesh", meshId: "scan", ray: { origin: [101, -50, 9], direction: [0, 1, 0] } } as const;
const { evaluation } = documentStore.getState();
const show = (mesh: ReferenceMesh): void => documentStore.setState({ referenceMeshes: [mesh] });

afterEach(() => documentStore.getState().cancel());

it("measures a clicked facet, cylinder and corner where the mesh stands, as a request does", () => {
  show(shaft(24));
  const { meshFacet } = acceptDraftPick(newPlaneDraft("meshFacet"), ON_TOP, evaluation);
  // The top is a polygon of 24 sides with area ½ · 24 · 10² · sin(2π/24) = 1200 · sin(π/12), about
  // 310.6. The size is 0.75 times the root of that, about 13.2.
  const size = expect.closeTo(0.75 * Math.sqrt(1200 * Math.sin(Math.PI / 12)), 4);
  expect(meshFacet).toMatchObject({ point: near([100, 0, 40]), normal: near([0, 0, 1]), size });
  const { meshCylinder } = acceptDraftPick(newAxisDraft("meshCylinder"), ON_WALL, evaluation);
  expect(meshCylinder).toMatchObject({ point: near([100, 0, 20], 4), size: expect.closeTo(40, 4) });
  const { points } = acceptDraftPick(newAxisDraft("twoPoints"), ON_TOP, evaluation);
  expect(points).toEqual([{ kind: "meshVertex", meshId: "scan", vertex: 4, point: [110, 0, 40] }]);

  documentStore.getState().setReferenceMeshHidden("scan", true);
  const draft = newPlaneDraft("meshFacet");
  // A click passes over a hidden mesh and leaves the draft as it was, while the request below
  // names the mesh and still gets its answer.
  expect(acceptDraftPick(draft, ON_TOP, evaluation)).toBe(draft);
  expect(resolveMeshDatumRef({ kind: "meshFacet", mesh: { meshId: "scan", triangle: 1 } })).toEqual(meshFacet);
  // The new place replaces the old one: x falls back from 110 to 10, and z rises from 40 to 41.
  documentStore.getState().moveReferenceMesh("scan", { dx: 0, dy: 0, dz: 1 });
  expect(resolveMeshDatumRef({ kind: "meshVertex", meshId: "scan", vertex: 4 })).toMatchObject({ point: [10, 0, 41] });
  const moved = resolveMeshDatumRef({ kind: "meshCylinder", mesh: { meshId: "scan", triangle: 3 } });
  expect(moved).toMatchObject({ point: near([0, 0, 21], 4) });
});

const on = (kind: string, triangle: number, meshId = "scan") => ({ kind, mesh: { meshId, triangle } });

it.each([
  [on("meshFacet", 1, "other"), 'No reference mesh "other" (import.mesh returns meshIds)'],
  [on("meshFacet", 97), 'Mesh "scan" has no triangle 97'],
  [on("meshCylinder", 1.5), 'Mesh "scan" has no triangle 1.5'],
  [{ kind: "meshVertex", meshId: "scan", vertex: 291 }, 'Mesh "scan" has no vertex 291'],
  [on("meshFacet", 0), 'Triangle 0 of "Scan" is degenerate'],
  [on("meshCylinder", 1), 'Triangle 1 of "Scan" is not on a full faceted cylinder (a round hole or shaft)'],
])("refuses %j", (reference, message) => {
  // This shaft has 1 + 24 · 4 = 97 triangles and 291 vertices, so 97 and 291 are the first numbers
  // past the end.
  show(shaft(24));
  expect(() => resolveMeshDatumRef(reference)).toThrow(message);
});

class PlayedWorker extends EventTarget implements SurveyWorker {
  isAlive = true;
  answer = (): void => {};
  postMessage(request: IndexedMesh & { readonly kind: FindingKind }): void {
    // The survey is done when the test calls `answer`, and its message is delivered before that
    // call returns.
    this.answer = () => this.dispatchEvent(new MessageEvent("message", { data: surveyMesh(request)[request.kind]() }));
  }
  terminate(): void {
    this.isAlive = false;
  }
}

function openOnLargeMesh() {
  const workers: PlayedWorker[] = [];
  // `push` returns the new length, so the index is that of the worker just added. The fallback
  // satisfies the type checker.
  const surveys = new BackgroundSurveys(() => workers[workers.push(new PlayedWorker()) - 1] ?? new PlayedWorker());
  onTestFinished(surveys.followTool());
  // 1 + 64 · (2 + 2 · 50) = 6529 triangles, above the 5000 up to which a mesh is surveyed at the
  // click.
  show(shaft(64, 50));
  // Following alone starts nothing; a worker is created when the tool below opens.
  expect(workers).toEqual([]);
  documentStore.getState().beginFeatureTool(newAxisDraft("meshCylinder"));
  const click = () => surveys.holdClick({ state: documentStore.getState(), item: ON_WALL, ray: () => ON_WALL.ray });
  return { workers, click };
}

function pickedCylinder(): unknown {
  const { activeTool } = documentStore.getState();
  return isFeatureTool(activeTool) && activeTool.draft.meshCylinder;
}

it.each(["answers", "fails"])("keeps a click on a large mesh until the worker %s", (outcome) => {
  const { workers, click } = openOnLargeMesh();
  expect([click(), pickedCylinder()]).toEqual([true, null]);
  if (outcome === "answers") workers[0]?.answer();
  else workers[0]?.dispatchEvent(new Event("error"));
  // After a failure nothing counts as due any more, so the held click is passed on and the
  // measuring happens there.
  expect(pickedCylinder()).toMatchObject({ point: near([100, 0, 20], 4) });
  // The second click isn't held, and no further worker was started.
  expect([click(), workers.map(({ isAlive }) => isAlive)]).toEqual([false, [false]]);
});

it("stops the worker and forgets the click when the tool is closed", () => {
  const { workers, click } = openOnLargeMesh();
  click();
  documentStore.getState().cancel();
  // The new tool needs the same survey, but the click held for the former one must not reach it.
  documentStore.getState().beginFeatureTool(newAxisDraft("meshCylinder"));
  expect(workers.map(({ isAlive }) => isAlive)).toEqual([false, true]);
  workers[1]?.answer();
  expect(pickedCylinder()).toBeNull();
});

it("has a worker find an agent's datum on a large mesh, until one could", async () => {
  const workers: PlayedWorker[] = [];
  const surveys = new BackgroundSurveys(() => workers[workers.push(new PlayedWorker()) - 1] ?? new PlayedWorker());
  show(shaft(64, 50));
  const datum = on("meshCylinder", 3);
  // `prepare` runs up to its wait before it returns, so the worker already exists on the next
  // line.
  const crashed = surveys.prepare(datum);
  workers[0]?.dispatchEvent(new Event("error"));
  await crashed;
  // A failure ends the wait without an error and doesn't keep the next request from trying a new
  // worker.
  const answered = surveys.prepare(datum);
  workers[1]?.answer();
  await answered;
  // The findings are now known for this mesh, so this call returns without a third worker.
  await surveys.prepare(datum);
  expect(workers.map(({ isAlive }) => isAlive)).toEqual([false, false]);
  expect(resolveMeshDatumRef(datum)).toMatchObject({ point: near([100, 0, 20], 4) });
});
