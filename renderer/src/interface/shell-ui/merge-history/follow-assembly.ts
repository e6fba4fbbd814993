/*
 * Rewrites an assembly document so that its joints and exploded views work on the bodies of a
 * merged History. Placed copies that they move are first turned into components, because the new
 * component ids are needed to replace the references. Each joint's axis is then moved to the
 * matching face or edge, or pinned as a fixed line where there is no match. The given document is
 * left unchanged, but makeFolder is called along the way for each copy that still has bodies.
 */
import type {
  Assembly,
  AssemblyDocument,
  AssemblyJoint,
  ComponentRef,
  JointAxis,
} from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { findFaceAlike } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { componentRefKey, componentRefLabel } from "#foundation/model/assembly/component-ref.ts";
import { addComponent } from "#foundation/model/assembly/edits/components.ts";
import { findEdge } from "#foundation/model/evaluation/find-topology.ts";

import type { MergedBodies } from "./follow-data.ts";
import { matchEdge, matchFace } from "./match-bodies.ts";

export interface AssemblyMove {
  /** Of the old History. */
  readonly scene: AssemblyScene;
  /**
   * Keyed by the old body ids; a body that found no match is absent.
   */
  readonly bodies: MergedBodies;
  /**
   * Sketches that outlive the merge under the same id, so axes on their lines need no change.
   */
  readonly keptSketchIds: readonly string[];
  /** Makes an Items folder for merged bodies, and answers its id. */
  readonly makeFolder: (name: string, bodyIds: readonly string[]) => string;
}

/** The mechanism as it was, on the merged bodies. */
export function followAssembly(document: AssemblyDocument, move: AssemblyMove): AssemblyDocument {
  const { assembly, parts } = componentsForCopies(document, move);
  // References without an entry, such as those to existing components, pass through as they are.
  const partOf = (ref: ComponentRef): ComponentRef => parts.get(componentRefKey(ref)) ?? ref;
  const joints = assembly.joints.map((joint) =>
    onMergedBodies({ ...joint, parent: partOf(joint.parent), child: partOf(joint.child) }, move),
  );
  const explodeViews = document.explodeViews.map((view) => ({
    ...view,
    steps: view.steps.map((step) => ({ ...step, components: step.components.map(partOf) })),
  }));
  return { ...document, assembly: { ...assembly, joints }, explodeViews };
}

/** Placed copies are bodies like others now: those that joints or exploded views move become components. */
function componentsForCopies(
  { assembly: former, explodeViews }: AssemblyDocument,
  { scene, bodies, makeFolder }: AssemblyMove,
): { readonly assembly: Assembly; readonly parts: ReadonlyMap<string, ComponentRef> } {
  const refs = [
    ...former.joints.flatMap(({ parent, child }) => [parent, child]),
    ...explodeViews.flatMap(({ steps }) => steps.flatMap(({ components }) => components)),
  ];
  // Keyed by reference, so a copy named by two joints and an exploded view becomes one component,
  // not three.
  const copies = new Map(refs.filter(({ kind }) => kind === "instance").map((ref) => [componentRefKey(ref), ref]));
  const parts = new Map<string, ComponentRef>();
  let assembly = former;
  for (const [key, ref] of copies) {
    // From the copy's old bodies to the merged ones, leaving out those without a match.
    const bodyIds = (scene.membership.bodies.get(key) ?? []).flatMap((id) => bodies.get(id)?.merged.id ?? []);
    // Without bodies there is nothing to put in a folder, and the reference stays as it was.
    if (bodyIds.length === 0) continue;
    const name = componentRefLabel(former, ref, scene.instanceNames);
    const added = addComponent(assembly, makeFolder(name, bodyIds), name);
    // Each addition builds on the one before; starting from the former assembly again would lose
    // the earlier components.
    assembly = added.assembly;
    parts.set(key, { kind: "component", componentId: added.component.id });
  }
  return { assembly, parts };
}

function onMergedBodies(joint: AssemblyJoint, { scene, bodies, keptSketchIds }: AssemblyMove): AssemblyJoint {
  const line = scene.axes.axes.get(joint.id);
  const { axis } = joint;
  // World axes do not depend on bodies, and an axis the old scene could not resolve has no line to
  // carry over.
  if (!axis || !line || axis.kind === "world") return joint;
  if (axis.kind === "sketchLine" && keptSketchIds.includes(axis.featureId)) return joint;
  // Where nothing is left that it lies on, the axis stays in its place.
  const { origin: point, direction: dir } = line;
  // A matched face or edge keeps the joint tied to the body. Otherwise the line from the old scene
  // is stored as a construction axis.
  const followed = axisOnBody(axis, bodies) ?? {
    kind: "construction",
    featureId: stepOf(axis, bodies),
    line: { point, dir },
  };
  return { ...joint, axis: followed, lastAxis: line };
}

/**
 * A construction axis has to name a step. Sketch lines and construction axes bring their own; for
 * a face or edge it is the step that created the old body, or the body's id if that body is not in
 * the map.
 */
function stepOf(axis: Exclude<JointAxis, { readonly kind: "world" }>, bodies: MergedBodies): string {
  if ("featureId" in axis) return axis.featureId;
  const { bodyId } = axis.kind === "face" ? axis.face : axis.edge;
  return bodies.get(bodyId)?.old.createdBy ?? bodyId;
}

/**
 * Looks the face or edge up on the old body first, then matches that one by shape on the merged
 * body. A miss at either stage gives undefined, as do axes on sketches and steps, and the caller
 * then pins the line.
 */
function axisOnBody(axis: JointAxis, bodies: MergedBodies): JointAxis | undefined {
  if (axis.kind === "face") {
    const body = bodies.get(axis.face.bodyId);
    const old = body && findFaceAlike(body.old, axis.face);
    const face = old && matchFace(body, old);
    return face && { kind: "face", face };
  }
  if (axis.kind !== "edge") return undefined;
  const body = bodies.get(axis.edge.bodyId);
  const old = body && findEdge(body.old, axis.edge.key);
  const edge = old && matchEdge(body, old);
  return edge && { kind: "edge", edge };
}
