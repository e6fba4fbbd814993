/** What most parts are made with. */
import type { Modeller } from "../parts/part.ts";

export const plane = (name: "XY" | "XZ" | "YZ", offset = 0) => ({ kind: "plane", plane: name, offset });

/**
 * Placed by its centre, not by a corner: a width of 10 centred at 5 reaches from 0 to 10.
 */
export const rectangle = (width: number, height: number, center = [0, 0]) => ({
  kind: "rectangle",
  center,
  width,
  height,
});

export const circle = (radius: number, cx = 0, cy = 0) => ({ kind: "circle", cx, cy, radius });

/** Answers the id of the new body. */
export async function newBody(part: Modeller, profile: object, distance: number): Promise<string> {
  // With neither an operation nor a target named, the extrusion makes a body of its own, whose id
  // the later moves take.
  return (await part.step("extrude", "Body", { profile, distance })).bodyId;
}

export const join = (part: Modeller, targetBodyId: string, profile: object, distance: number) =>
  part.step("extrude", "Join", { profile, distance, operation: "join", targetBodyId });

/**
 * The cut starts at the profile's plane and runs to one side unless symmetric is set. A negative
 * distance turns it round, as letters sunk into a face need.
 */
export const cut = (part: Modeller, targetBodyId: string, profile: object, distance: number, symmetric = false) =>
  part.step("extrude", "Cut", { profile, distance, symmetric, operation: "cut", targetBodyId });

export const fillet = (part: Modeller, bodyId: string, select: string, radius: number) =>
  part.step("fillet", "Fillet", { edges: [{ bodyId, select }], radius });

export const chamfer = (part: Modeller, bodyId: string, select: string, distance: number) =>
  part.step("chamfer", "Chamfer", { edges: [{ bodyId, select }], distance });

/**
 * The body is named twice: once as what is hollowed, and once to find the faces that are left
 * open.
 */
export const shell = (part: Modeller, bodyId: string, select: string, thickness: number) =>
  part.step("shell", "Shell", { bodyId, faces: [{ bodyId, select }], thickness });
