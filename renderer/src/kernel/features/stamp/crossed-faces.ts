/*
 * Tests the faces of one body against one prism at a time. A planar face square to the axis
 * becomes a crossing if the prism lies clear inside its outline, and all other faces must keep
 * their distance. As soon as that cannot be shown the answer is undefined, which differs from an
 * empty list, where the prism meets nothing. Outlines and boxes are kept between calls, so an
 * instance serves one body and one frame.
 */
import { dist2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecCross, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Box3 } from "#foundation/geometry/box3.ts";
import { areApart, roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { curveEnds, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import type { NamedShape } from "#kernel/model/kernel-context.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { distanceToEdge, isWithin, type FlatEdge } from "./flat-edges.ts";
import type { FlatFrame } from "./flat-frame.ts";
import type { Prism } from "./prisms.ts";

/** A planar face that a prism meets squarely, and well inside the face's outlines. */
export interface Crossing {
  readonly face: number;
  readonly height: number;
  /**
   * True if the face's normal points along the axis, so that the body lies on the lower side.
   */
  readonly materialBelow: boolean;
}

/** Nearer faces and edges, in millimetres, are left to the library. */
export const CLEARANCE = 0.001;
/**
 * Bounds the length of a cross product of directions, which is the sine of the angle between them.
 */
const LEVEL = 1e-10;

/** Finds the faces of a body that prisms along one axis meet. */
export class CrossedFaces {
  readonly #oc: Oc;
  readonly #target: NamedShape;
  readonly #topology: TopologyIndex;
  readonly #frame: FlatFrame;
  /**
   * Filled on first use and shared by all prisms, since outlines and boxes depend on the body and
   * the frame alone.
   */
  readonly #outlines = new Map<number, readonly FlatEdge[]>();
  readonly #boxes = new Map<TopoDS_Face, Box3>();

  constructor(oc: Oc, target: NamedShape, topology: TopologyIndex, frame: FlatFrame) {
    this.#oc = oc;
    this.#target = target;
    this.#topology = topology;
    this.#frame = frame;
  }

  /** From the lowest to the highest; nothing when the prism comes near anything else. */
  crossedBy(prism: Prism): readonly Crossing[] | undefined {
    const crossings: Crossing[] = [];
    for (const [face, shape] of this.#topology.faces.entries()) {
      const id = this.#target.faces[face]?.id;
      // A face without an identity has no height either, so only its box can rule it out.
      const height = id && this.#levelOf(id);
      if (height === undefined) {
        // The exact test comes first because a box around a slanted face can overlap the prism's
        // box though the two are far apart.
        if (id && this.#isApart(prism, id)) continue;
        if (!areApart(this.#boxOf(shape), this.#boxAround(prism))) return undefined;
      } else if (height > prism.bottom.height - CLEARANCE && height < prism.top.height + CLEARANCE) {
        // The range is wider than the prism, so that a face flush with an end counts as met: ends
        // at 0 and 10 let in heights between -0.001 and 10.001.
        const outline = this.#outlineOf(face);
        // Has to come before `isWithin`, which can be relied on only away from the edges. An
        // unknown edge is at distance 0 and so ends the search.
        if (outline.some((edge) => distanceToEdge(edge, prism.center) < prism.radius + CLEARANCE)) return undefined;
        if (!isWithin(outline, prism.center)) continue;
        const materialBelow = id?.type === "plane" && vecDot(id.normal, this.#frame.axis) > 0;
        crossings.push({ face, height, materialBelow });
      }
    }
    return crossings.toSorted((a, b) => a.height - b.height);
  }

  /** The height of a plane across the axis. */
  #levelOf(id: FaceIdentity): number | undefined {
    const { axis } = this.#frame;
    if (id.type !== "plane" || vecLength(vecCross(id.normal, axis)) > LEVEL) return undefined;
    // An offset is measured along the plane's own normal: offset -5 on a normal that runs against
    // the axis is height 5.
    return id.offset * Math.sign(vecDot(id.normal, axis));
  }

  /** Whether the prism keeps away even from the whole surface on which the face lies. */
  #isApart({ center, radius, bottom, top }: Prism, id: FaceIdentity): boolean {
    const { axis, flat, at } = this.#frame;
    if (id.type === "plane") {
      // Tilting the plane makes the prism's circle reach further along the normal: with radius 4
      // it is 4 for a plane parallel to the axis, and about 2.83 at 45 degrees.
      const reach = radius * vecLength(vecCross(id.normal, axis)) + CLEARANCE;
      const [a, b] = [bottom, top].map(({ height }) => vecDot(id.normal, at(center, height)) - id.offset);
      // Distance changes evenly from one end to the other, so two ends beyond reach on the same
      // side leave no crossing between them.
      return a !== undefined && b !== undefined && (Math.min(a, b) > reach || Math.max(a, b) < -reach);
    }
    if (id.type !== "cylinder" || vecLength(vecCross(id.axis, axis)) > LEVEL) return false;
    // Holds outside and inside the cylinder. A prism of radius 4 whose centre is 8 from the axis
    // of a cylinder of radius 5 is not apart, as |8 - 5| = 3 is below 4.001.
    return Math.abs(dist2(center, flat(id.point)) - id.radius) > radius + CLEARANCE;
  }

  #boxAround({ center, radius, bottom, top }: Prism): Box3 {
    const { axis, at } = this.#frame;
    const [a, b] = [at(center, bottom.height), at(center, top.height)];
    // How far a disc across the axis extends in each coordinate: the full radius in x and y for an
    // axis along z, and only the clearance in z. Rounding can push a part past 1, hence the lower
    // limit of 0 under the root.
    const reach = axis.map((part) => radius * Math.sqrt(Math.max(0, 1 - part ** 2)) + CLEARANCE);
    const corner = (pick: (...values: number[]) => number, side: number): Vec3 => {
      const [x = 0, y = 0, z = 0] = reach;
      return vecAdd([pick(a[0], b[0]), pick(a[1], b[1]), pick(a[2], b[2])], vecScale([x, y, z], side));
    };
    return [corner(Math.min, -1), corner(Math.max, 1)];
  }

  #boxOf(face: TopoDS_Face): Box3 {
    const box = this.#boxes.get(face) ?? roughBoxOf(this.#oc, face);
    this.#boxes.set(face, box);
    return box;
  }

  #outlineOf(face: number): readonly FlatEdge[] {
    const known = this.#outlines.get(face);
    if (known) return known;
    const outline = (this.#topology.faceEdges[face] ?? []).map((edge) => this.#flatEdge(edge));
    this.#outlines.set(face, outline);
    return outline;
  }

  #flatEdge(edge: number): FlatEdge {
    const { flat } = this.#frame;
    const [shape, geometry] = [this.#topology.edges[edge], this.#topology.edgeGeoms[edge]];
    // With the same face on both sides it is a slit and no border.
    if (!shape || !geometry || this.#topology.edgeFaces[edge]?.length !== 2) return { kind: "unknown" };
    const { midpoint, direction, radius, length } = geometry;
    if (direction) {
      const half = vecScale(direction, length / 2);
      return { kind: "line", a: flat(vecSub(midpoint, half)), b: flat(vecAdd(midpoint, half)) };
    }
    // No radius means neither straight nor round. Ends and length are enough, since together they
    // limit how far the curve can stray.
    if (radius === null) {
      const [start, end] = curveEnds(this.#oc, shape);
      return { kind: "bow", a: flat(start), b: flat(end), length };
    }
    const center = flat(toVec3(new this.#oc.BRepAdaptor_Curve(shape).Circle().Location()));
    const middle = normalize2(sub2(flat(midpoint), center));
    // Length over radius is the whole angle. A full circle of radius 5 is 10π long, which gives π
    // to either side, so every direction falls within it.
    return { kind: "arc", center, radius, middle, halfAngle: length / (2 * radius) };
  }
}
