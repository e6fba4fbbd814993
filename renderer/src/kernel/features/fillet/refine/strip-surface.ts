import type { Geom_Surface } from "replicad-opencascadejs";

import { vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc } from "#kernel/library/oc.ts";

import type { CrossSection } from "./cross-section.ts";

/** Positions across a strip run from 0 to 1, those along it are its surface's own. */
export type StripPosition = readonly [across: number, along: number];

export interface StripPlace {
  readonly point: Vec3;
  /** How the point moves with each of the two positions. */
  readonly across: Vec3;
  readonly along: Vec3;
}

/** The surface of a fillet as a strip: across from one face to the other, and along the edge. */
export class StripSurface {
  readonly surface: Geom_Surface;
  readonly #oc: Oc;
  readonly #isAcrossU: boolean;
  readonly #borders: readonly [number, number];

  constructor(oc: Oc, surface: Geom_Surface, isAcrossU: boolean, borders: readonly [number, number]) {
    this.#oc = oc;
    this.surface = surface;
    this.#isAcrossU = isAcrossU;
    this.#borders = borders;
  }

  at(across: number, along: number): StripPlace {
    const { surface } = this;
    const oc = this.#oc;
    const [first, last] = this.#borders;
    const parameter = first + across * (last - first);
    const [point, byParameter, byAlong] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
    if (this.#isAcrossU) surface.D1(parameter, along, point, byParameter, byAlong);
    else surface.D1(along, parameter, point, byAlong, byParameter);
    return { point: toVec3(point), across: vecScale(toVec3(byParameter), last - first), along: toVec3(byAlong) };
  }

  section(along: number): CrossSection {
    const [start, end] = [this.at(0, along), this.at(1, along)];
    return {
      start: start.point,
      startDirection: vecNormalize(start.across),
      end: end.point,
      endDirection: vecNormalize(vecScale(end.across, -1)),
    };
  }

  /** The position of the point with those parameters of the surface. */
  locate(u: number, v: number): StripPosition {
    const [first, last] = this.#borders;
    const [parameter, along] = this.#isAcrossU ? [u, v] : [v, u];
    return [(parameter - first) / (last - first), along];
  }

  /** The positions along the surface at which it ends, however far away. */
  get limits(): readonly [number, number] {
    const { U1, U2, V1, V2 } = this.surface.Bounds(0, 0, 0, 0);
    return this.#isAcrossU ? [V1, V2] : [U1, U2];
  }

  get isPeriodic(): boolean {
    return this.#isAcrossU ? this.surface.IsVPeriodic() : this.surface.IsUPeriodic();
  }
}
