import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { bringIntoRoom, type Room, type ViewSize } from "#foundation/viewing/camera/bring-into-room.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";

/** The points around something that is hidden as soon as the card covers any of what lies between them. */
type Piece = readonly Vec3[];

export interface PlaceOfWork {
  /** Where the values stand, and where they are measured from. */
  readonly values: readonly Vec3[];
  readonly handles: readonly Piece[];
}

export interface CardLayout {
  readonly size: ViewSize;
  readonly card: Room;
  /** The buttons that finish or cancel the tool, and the panels at the sides. */
  readonly covers?: readonly Room[];
  /** What the panels at the sides leave of the view. */
  readonly between: Pick<Room, "left" | "right">;
}

const NEAR_CARD_PX = 16;
/** Room for an arrow's head and its value. */
const CLEAR_PX = 48;
/** Beyond this the part would be too small to work on. */
const MOST_ZOOM = 4;

/** Keeps the handles of one run of a tool out from under its card. The model itself may well reach there. */
export class CardClearance {
  /** Where the camera stood, or was sent, when it was last asked. */
  #pose: CameraPose | null = null;
  #card: Room | null = null;
  #farthest: number | null = null;
  #isUsersView = false;
  /** Before the first move. */
  #origin: CameraPose | null = null;

  /** Where the camera stood before the tool; null when nothing moved it, or the user did since. */
  originFrom(pose: CameraPose): CameraPose | null {
    return !this.#isUsersView && this.#pose && isSameView(this.#pose, pose) ? this.#origin : null;
  }

  /** Where the resting camera should go; null when it should stay. */
  poseFor(work: PlaceOfWork, pose: CameraPose, layout: CardLayout): CameraPose | null {
    const { size, card, covers = [] } = layout;
    const view = { left: 0, top: 0, right: size.width, bottom: size.height };
    this.#farthest ??= pose.distance * MOST_ZOOM;
    const [formerPose, formerCard] = [this.#pose, this.#card ?? card];
    this.#isUsersView ||= formerPose !== null && !isSameView(formerPose, pose);
    [this.#pose, this.#card] = [pose, card];

    const isIn = placeTest(pose, size);
    const hidden = [around(card), ...(this.#isUsersView ? [] : covers)];
    const values = work.values.map((point) => [point]);
    const wishes: readonly Wish[] = this.#isUsersView
      ? [{ pieces: grownOver(values, isIn, card, formerCard), farthest: pose.distance }]
      : [
          { pieces: [...values, ...work.handles], farthest: pose.distance },
          { pieces: values, farthest: this.#farthest },
        ];
    const rooms = roomsAround(layout);
    for (const { pieces, farthest } of wishes) {
      // Who looks at something else has put the others out of view.
      const shown = pieces.filter((piece) => isIn(piece, view));
      if (!shown.some((piece) => hidden.some((cover) => isIn(piece, cover)))) return null;
      const cleared = leastMove(
        pose,
        rooms.map((room) => bringIntoRoom(shown.flat(), pose, size, room, farthest)),
      );
      if (!cleared) continue;
      this.#origin ??= pose;
      return (this.#pose = cleared);
    }
    return null;
  }
}

/** What is to be clear of the card, and how far the eye may go back for it. */
interface Wish {
  readonly pieces: readonly Piece[];
  readonly farthest: number;
}

/** Of a view that the user has chosen, only what the card's growth has taken is given back. */
function grownOver(pieces: readonly Piece[], isIn: PlaceTest, card: Room, formerCard: Room): readonly Piece[] {
  return card.bottom > formerCard.bottom ? pieces.filter((piece) => !isIn(piece, around(formerCard))) : [];
}

/** Under the card and, where it stands aside, beside it. */
function roomsAround({ size, card, between }: CardLayout): readonly Room[] {
  const below = {
    left: between.left + CLEAR_PX,
    right: between.right - CLEAR_PX,
    top: card.bottom + CLEAR_PX,
    bottom: size.height - CLEAR_PX,
  };
  const middle = (between.left + between.right) / 2;
  const top = CLEAR_PX;
  if (card.left > middle) return [below, { ...below, top, right: card.left - CLEAR_PX }];
  if (card.right < middle) return [below, { ...below, top, left: card.right + CLEAR_PX }];
  return [below];
}

/** The nearest view, and among equally near ones the one that moves the model the least. */
function leastMove(from: CameraPose, poses: readonly (CameraPose | null)[]): CameraPose | null {
  const shift = ({ target }: CameraPose): number => vecDistance(target, from.target);
  const [least = null] = poses
    .filter((pose) => pose !== null)
    .toSorted((a, b) => a.distance - b.distance || shift(a) - shift(b));
  return least;
}

/** With the strip above it, in which nothing can be worked on. */
const around = ({ left, right, bottom }: Room): Room => ({
  left: left - NEAR_CARD_PX,
  right: right + NEAR_CARD_PX,
  top: 0,
  bottom: bottom + NEAR_CARD_PX,
});

/** Whether any of a piece is seen within a room. */
type PlaceTest = (piece: Piece, room: Room) => boolean;

function placeTest(pose: CameraPose, { width, height }: ViewSize): PlaceTest {
  const matrix = viewProjection(pose, width / height);
  return (piece, { left, right, top, bottom }) => {
    const places = piece.map((point) => projectToScreen(matrix, point, width, height)).filter((at) => at !== null);
    const [xs, ys] = [places.map(([x]) => x), places.map(([, y]) => y)];
    return Math.max(...xs) > left && Math.min(...xs) < right && Math.max(...ys) > top && Math.min(...ys) < bottom;
  };
}

function isSameView(a: CameraPose, b: CameraPose): boolean {
  const shift = vecDistance(a.target, b.target) + Math.abs(a.distance - b.distance);
  const turns = [a.yaw - b.yaw, a.pitch - b.pitch, (a.roll ?? 0) - (b.roll ?? 0)];
  return shift < 1e-6 * a.distance && turns.every((turn) => Math.abs(Math.sin(turn / 2)) < 1e-6);
}
