/*
 * Builds the JSON data from which a viewer draws and poses the model. A call takes one of three
 * paths: a summary with the keys, one piece of a large mesh, or the full scene. In the full scene
 * the bodies are visited in order and share one budget of mesh text, so a viewer repeats the call
 * with the keys it holds until `more` is false. Meshes too large for the budget come as a count of
 * pieces, which it then asks for by offset.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { bodyOwnerRef, movingBodies, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { componentRefLabel } from "#foundation/model/assembly/component-ref.ts";
import { assemblyDofs } from "#foundation/model/assembly/kinematics/dofs.ts";
import { sceneOfContext } from "#foundation/model/assembly/pose-source.ts";
import { bodyTransformContext } from "#foundation/model/body-transforms/transform-context.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { explodeLayoutOf } from "#foundation/model/explode/layout/explode-layout.ts";
import { explodeSceneFor, type ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { bodyDisplayName, type ItemsMeta } from "#foundation/model/items/items-meta.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { meshBlobText, meshKeyOf } from "./mesh-blob.ts";

/** Characters of mesh text in one reply; a multiple of four, so that every piece decodes on its own. */
const VIEWER_REPLY_BUDGET = 3 * 1024 * 1024;

export type ViewedDocument = Pick<
  DocumentState,
  "evaluation" | "features" | "assemblyDocument" | "hiddenBodyIds" | "parameters" | "projectName"
>;

interface ViewerRequest {
  readonly summary?: boolean;
  /** The mesh keys that the viewer holds. */
  readonly have?: readonly string[];
  /**
   * `offset` counts characters of the Base64 text, not bytes of the mesh.
   */
  readonly piece?: { readonly meshKey: string; readonly offset: number };
  /**
   * The API method passes none, so its replies use `VIEWER_REPLY_BUDGET`; a smaller one lets small
   * meshes run into the limit.
   */
  readonly budget?: number;
}

/**
 * `data` is the whole text. `pieces` says how many requests of one budget each it takes to fetch
 * it.
 */
type MeshText = { readonly total: number } & ({ readonly data: string } | { readonly pieces: number });

let sceneCount = 0;
/**
 * The function ignores its inputs; they are there for `rememberLast` to compare. Anything that
 * viewers must notice has to be among them, or the key stays and they keep an old scene.
 */
const sceneKeyOf = rememberLast((..._inputs: unknown[]) => `s${(sceneCount += 1)}`);

/** All that a viewer without a kernel needs to draw the model and to pose it. */
export function viewerScene(state: ViewedDocument, items: ItemsMeta, request: ViewerRequest = {}) {
  const { evaluation, assemblyDocument, hiddenBodyIds, parameters, projectName } = state;
  const { summary, have, piece, budget = VIEWER_REPLY_BUDGET } = request;
  const { folders, parent, names } = items;
  const sceneKey = sceneKeyOf(
    evaluation,
    assemblyDocument,
    folders,
    parent,
    names,
    hiddenBodyIds,
    parameters,
    projectName,
  );
  // Comes before the meshes and the assembly are worked out, which keeps a poll cheap.
  if (summary) return { sceneKey, projectName };
  // A body without a mesh id has the scene key in its mesh key, so its mesh is sent again after
  // any change of the scene.
  const meshes = evaluation.bodies.map((body) => ({ body, meshKey: meshKeyOf(body, sceneKey) }));
  if (piece) {
    const mesh = meshes.find(({ meshKey }) => meshKey === piece.meshKey);
    // Null tells the viewer that no body has this mesh key now, for instance after an edit between
    // two pieces.
    return { sceneKey, projectName, piece: mesh ? pieceOf(mesh.body, mesh.meshKey, piece.offset, budget) : null };
  }

  const held = new Set(have);
  // With a budget of 100 and meshes of 60, 60 and 20, the first leaves 40, the second sets `more`,
  // and the third waits although it would fit.
  let [room, more] = [budget, false];
  function blobOf(body: ResultBody, meshKey: string): { readonly blob?: MeshText } {
    // After one that found no room the others wait too: only encoding them would tell whether they fit.
    if (more || held.has(meshKey)) return {};
    const data = meshBlobText(body, meshKey);
    const total = data.length;
    // Such a mesh could not fit into any reply. It takes no room and leaves `more` alone, so the
    // bodies after it still get their turn.
    if (total > budget) return { blob: { total, pieces: Math.ceil(total / budget) } };
    more = total > room;
    if (more) return {};
    room -= total;
    return { blob: { total, data } };
  }

  const context = bodyTransformContext(state, evaluation.bodies, items);
  const scene = sceneOfContext(context);
  function bodyRecord(body: ResultBody, meshKey: string) {
    const { id, color, min, max, mesh, instance } = body;
    const owner = bodyOwnerRef(scene, id);
    return {
      id,
      name: bodyDisplayName(body, items),
      color,
      meshKey,
      min: min.map((value) => roundTo(value, 6)),
      max: max.map((value) => roundTo(value, 6)),
      triangles: mesh.indices.length / 3,
      ...(owner && { part: componentRefLabel(scene.assembly, owner, scene.instanceNames) }),
      ...(hiddenBodyIds.includes(id) && { hidden: true }),
      ...(instance && { instanceOf: instance.sourceBodyId }),
      ...blobOf(body, meshKey),
    };
  }
  // `blobOf` changes `room` and `more` as the bodies pass, so this has to finish before `more` is
  // put into the reply.
  const bodies = meshes.map(({ body, meshKey }) => bodyRecord(body, meshKey));
  return {
    sceneKey,
    projectName,
    bodies,
    more,
    assembly: posingInput(scene),
    studies: assemblyDocument.motionStudies,
    parameters: Object.fromEntries(context.parameters),
    explode: evaluation.bodies.length > 1 ? explodeInput(explodeSceneFor(context)) : null,
  };
}

/**
 * The text comes from the cache under its mesh key, so the pieces of one mesh are normally cut
 * from a single encoding.
 */
function pieceOf(body: ResultBody, meshKey: string, from: number, budget: number) {
  const text = meshBlobText(body, meshKey);
  // Four Base64 characters stand for three bytes, so a piece has to start at a multiple of four:
  // 10 becomes 8. The reply carries the rounded offset.
  const offset = from - (from % 4);
  return { meshKey, offset, total: text.length, data: text.slice(offset, offset + budget) };
}

const explodeInput = (scene: ExplodeScene) => ({
  units: scene.units.map(({ key, ownBodyIds }) => ({ key, bodyIds: ownBodyIds })),
  layout: explodeLayoutOf(scene),
});

const namesById = (elements: readonly { readonly id: string; readonly name: string }[]) =>
  Object.fromEntries(elements.map(({ id, name }) => [id, name]));

/**
 * Spreads the keyed collections into arrays, because JSON writes a Map as an empty object. The
 * bodies come from `movingBodies`, which also counts fasteners that sit on a part.
 */
function posingInput(scene: AssemblyScene) {
  const { assembly, membership, axes, problems } = scene;
  return {
    data: assembly,
    componentBodies: [...membership.bodies.keys()].map((part) => [part, movingBodies(scene, part)]),
    carriedBy: [...membership.carriedBy],
    axes: [...axes.axes],
    dofs: assemblyDofs(assembly),
    problems,
    jointNames: namesById(assembly.joints),
    couplingNames: namesById(assembly.couplings),
  };
}
