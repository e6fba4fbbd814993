/*
 * Edits the body's faces directly instead of running a boolean. The tool is read as prisms along
 * an axis, the crossings of each prism are cut down to the stretches that count, and these yield
 * new faces and openings. Nothing is built until every prism has passed for the same axis;
 * otherwise the next axis is tried, and after the last the answer is undefined. The resulting
 * shape and its history draw on the same lists.
 */
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { solidOfFaces } from "#kernel/operations/solids/solid-of-faces.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { CrossedFaces } from "./crossed-faces.ts";
import { prismPart } from "./prism-part.ts";
import { prismsOf, type Prisms } from "./prisms.ts";
import { stretchesOf, type Stretch } from "./stretches.ts";

/**
 * Joins or cuts prisms that meet the body only in the middle of planar faces: holes, pockets and bosses. The faces get
 * openings and the walls are added, which takes a fraction of a boolean's time. Nothing for any other tool.
 */
export function stampPrisms(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  target: NamedShape,
  tool: NamedShape,
  operation: "join" | "cut",
): OperationResult | undefined {
  // All faces end up in a single call of `solidOfFaces`, so a body with a cavity or of several
  // solids, which has more than one shell, is turned away.
  if ([...explore(oc, target.shape, "TopAbs_SHELL")].length !== 1) return undefined;
  const [body, toolFaces] = [topologyOf(target.shape), topologyOf(tool.shape)];
  for (const prisms of prismsOf(tool, toolFaces)) {
    const crossed = new CrossedFaces(oc, target, body, prisms.frame);
    const stretches = allStretches(prisms, crossed, operation === "cut");
    if (stretches)
      return stamped(
        oc,
        target.shape,
        body,
        toolFaces,
        newFaces(oc, toolFaces, prisms, stretches, operation === "cut"),
      );
  }
  return undefined;
}

function allStretches({ list }: Prisms, crossed: CrossedFaces, inMaterial: boolean): readonly Stretch[] | undefined {
  const stretches: Stretch[] = [];
  for (const prism of list) {
    const crossings = crossed.crossedBy(prism);
    const own = crossings && stretchesOf(prism, crossings, inMaterial);
    // One prism that does not fit rules out this axis for the whole tool. An empty list is no
    // failure: that prism just adds nothing.
    if (!own) return undefined;
    stretches.push(...own);
  }
  return stretches;
}

function stamped(
  oc: Oc,
  target: TopoDS_Shape,
  body: TopologyIndex,
  tool: TopologyIndex,
  { openings, successors }: NewFaces,
): OperationResult {
  // Keeps the order of the body's faces, because the history finds a successor by the index of its
  // source.
  const faces = body.faces.map((face, index) => withOpenings(oc, face, openings.get(index)));
  const added = [...successors.values()].flat();
  // Without any stretch the body's own shape is handed back, as for a cut that only touches.
  return {
    shape: added.length === 0 ? target : solidOfFaces(oc, [...faces, ...added]),
    history: {
      modified(source) {
        // A face of the tool has a negative index in the body, finds nothing here and is then
        // looked up among the tool's successors. An untouched face of the body is its own
        // successor.
        const successor = faces[body.faceIndexOf(source)];
        return successor ? [successor] : (successors.get(tool.faceIndexOf(source)) ?? []);
      },
      generated: () => [],
      // A face of the body is not reported as deleted. A tool's face is if no stretch used it,
      // such as the ends of a drill that goes right through.
      isDeleted: (source) => body.faceIndexOf(source) < 0 && !successors.has(tool.faceIndexOf(source)),
      free() {},
    },
  };
}

interface NewFaces {
  /** The outlines of the openings by the number of the body's face. */
  readonly openings: ReadonlyMap<number, readonly TopoDS_Shape[]>;
  /** What became of the tool's faces. */
  readonly successors: ReadonlyMap<number, readonly TopoDS_Shape[]>;
}

function newFaces(
  oc: Oc,
  tool: TopologyIndex,
  { frame }: Prisms,
  stretches: readonly Stretch[],
  /** The walls of a cut look inwards. */
  isCut: boolean,
): NewFaces {
  // The faces look out of the prism, but after a cut the material lies around it, so they must be
  // reversed.
  const turned = (shape: TopoDS_Shape): TopoDS_Shape => (isCut ? shape.Reversed() : shape);
  const openings = new Map<number, TopoDS_Shape[]>();
  const successors = new Map<number, TopoDS_Shape[]>();
  for (const stretch of stretches) {
    const { prism, from, to } = stretch;
    const { bottom, top, walls } = prismPart(oc, tool, frame, stretch);
    // One wall can have several successors: a hole through two plates leaves a piece of it in
    // each.
    for (const { source, face } of walls) addToList(successors, source, turned(face));
    for (const [end, opened, source] of [
      [bottom, from.face, prism.bottom.face],
      [top, to.face, prism.top.face],
    ] as const) {
      // An end without a body face is the prism's own and closes a pocket or tops a boss. Any
      // other end lies in a face of the body, where only its outline is used.
      if (opened === undefined) addToList(successors, source, turned(end));
      else for (const outline of explore(oc, end, "TopAbs_WIRE")) addToList(openings, opened, turned(outline));
    }
  }
  return { openings, successors };
}

function withOpenings(oc: Oc, face: TopoDS_Face, openings: readonly TopoDS_Shape[] | undefined): TopoDS_Shape {
  if (!openings) return face;
  // `EmptyCopied` keeps the surface but drops the outlines, so the old ones are put back before
  // the openings. The body's own face stays as it was.
  const opened = face.EmptyCopied();
  const builder = new oc.TopoDS_Builder();
  for (const outline of [...explore(oc, face, "TopAbs_WIRE"), ...openings]) builder.Add(opened, outline);
  return opened;
}
