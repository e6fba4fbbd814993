/*
 * Describes a place measured on a mesh triangle and checks its stored form. Construction planes
 * and axes use the whole record, while datum points use just the check for a mesh id with an
 * index.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";

import type { FieldChecks } from "../field-checks.ts";

/** The kernel can't see reference meshes, so the step stores what was measured when the triangle was picked. */
export interface MeshDatum {
  readonly mesh: { readonly meshId: string; readonly triangle: number };
  readonly point: Vec3;
  readonly size: number;
}

export const MESH_DATUM_CAPABILITY = { id: "construction.mesh", label: "Construction planes and axes on meshes" };

export function checkMeshDatum(check: FieldChecks, direction: "normal" | "dir"): void {
  checkMeshElement(check.object("mesh"), "triangle");
  check.vec3("point");
  check.vec3(direction);
  check.that("size", (size) => isFiniteNumber(size) && size > 0, "expected a positive number");
}

/**
 * Index 0 is valid. Number.isInteger already refuses strings such as "2", so Number() converts
 * nothing and serves the type checker.
 */
export function checkMeshElement(check: FieldChecks, element: "triangle" | "vertex"): void {
  check.that("meshId", (id) => isString(id) && id !== "", "expected a string");
  check.that(element, (index) => Number.isInteger(index) && Number(index) >= 0, `expected a ${element} index`);
}
