import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FaceRef } from "./face-and-edge-refs.ts";

/** What a part was put on. A hole or a post takes the part along. */
export interface PartSeat {
  /** Its round side, on whose axis the part stands. In the open it is the flat face beneath, which takes nothing along. */
  readonly face: FaceRef;
  /** The centre that the part has there. With another one it was put elsewhere, and the seat no longer counts. */
  readonly center: Vec3;
  /** The user has moved the part away from there by hand, so it stays. */
  readonly isLeft?: boolean;
}

/** Where a part stands by now that was put on a hole or a post. */
export interface SeatedPart {
  /** As the step has it. */
  readonly recordedCenter: Vec3;
  readonly recordedSeat?: PartSeat;
  readonly seat: PartSeat;
  /** What it was put on at first, where another hole or post has taken that place. */
  readonly former?: FaceRef;
}

export const isRoundSeat = ({ face }: PartSeat): boolean => face.signature.surface === "cylinder";
