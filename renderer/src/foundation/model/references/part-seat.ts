import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FaceRef } from "./face-and-edge-refs.ts";

/** What a part was put on. A hole or a post takes the part along, and a flat face when its whole body is moved. */
export interface PartSeat {
  /** Its round side, on whose axis the part stands. In the open it is the flat face beneath. */
  readonly face: FaceRef;
  /** The centre that the part has there. With another one it was put elsewhere, and the seat no longer counts. */
  readonly center: Vec3;
  /** In the open, where the centre is before any step moves the whole body. */
  readonly onBody?: Vec3;
  /** What it was put on at first, while another hole or post stands in for that. It counts again once it is back. */
  readonly former?: FaceRef;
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

/** Tells one hole or post from the others. */
export type SeatName = Pick<FaceRef, "bodyId" | "key">;

/** What a copy of a part stands in by itself: it goes along with that, and not with the hole of its original. */
export interface CopySeat {
  /** The round side of that hole or post. Absent in the open, where the copy keeps its place beside the original. */
  readonly face?: FaceRef;
  /** What it was put into at first, while another one stands in for that. */
  readonly former?: FaceRef;
  /** Where the original stood, and where the step alone would put the copy then. With others it was put elsewhere. */
  readonly from: Vec3;
  readonly to: Vec3;
  readonly center: Vec3;
  /** Where the original stood. It may have gone far with that while the step was suppressed. */
  readonly original?: SeatName;
  /** Of the part, of length 1. */
  readonly axis: Vec3;
  /** The user has moved the copy away from there by hand, so it stays. */
  readonly isLeft?: boolean;
}

/** By the ids of the copies. */
export type CopySeats = Readonly<Record<string, CopySeat>>;

/** Where a copy of a part stands by now. */
export interface SeatedCopy {
  readonly copyId: string;
  readonly copySeat: CopySeat;
  /** What it was put into at first, where another hole or post has taken that place. */
  readonly former?: FaceRef;
}

/** A step that moves single faces, and takes along the library parts that stand on these or in them. */
export interface TakesParts {
  /** The bodies that may be such parts, as of when the step was made. Steps from before that was known have none. */
  readonly partIds?: readonly string[];
  /** Of parts that the user has moved elsewhere since. They stay there, also when the step moves their hole otherwise. */
  readonly leftSlides?: LeftSlides;
}

/** How far parts have gone along with their holes, across their axes, by the ids of the parts. */
export type LeftSlides = Readonly<Record<string, Vec3>>;
