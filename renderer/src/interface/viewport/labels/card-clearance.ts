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
  /** What the tool works on. */
  readonly held: readonly Piece[];
  /** What its preview adds or changes. */
  readonly changed: readonly Piece[];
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

/** Keeps the work of one run of a tool out from under its card. */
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
    const { size, card } = layout;
    const view = { left: 0, top: 0, right: size.width, bottom: size.height };
    // Who has zoomed in so far that what the tool holds is larger than the view wants to stay that close.
    this.#farthest ??=
      pose.distance * (bringIntoRoom(work.held.flat(), pose, size, view, pose.distance) ? MOST_ZOOM : 1);
    const [formerPose, formerCard] = [this.#pose, this.#card ?? card];
    this.#isUsersView ||= formerPose !== null && !isSameView(formerPose, pose);
    [this.#pose, this.#card] = [pose, card];

    const seen = placeTests(pose, size);
    const wishes = this.#isUsersView
      ? [wishInUsersView(work, seen, view, card, formerCard)]
      : wishesOfTool(work, seen, view, layout, { starts: formerPose === null, wasMoved: this.#origin !== null });
    const farthest = this.#isUsersView ? pose.distance : this.#farthest;
    const rooms = roomsAround(layout);
    for (const { pieces, isLost } of wishes) {
      if (!isLost && !pieces.some((piece) => seen.meets(piece, around(card)))) return null;
      const cleared = leastMove(
        pose,
        rooms.map((room) => bringIntoRoom(pieces.flat(), pose, size, room, farthest)),
      );
      if (!cleared) continue;
      this.#origin ??= pose;
      return (this.#pose = cleared);
    }
    return null;
  }
}

/** What is to be clear of the card. */
interface Wish {
  readonly pieces: readonly Piece[];
  /** Something else than the card hides it. */
  readonly isLost: boolean;
}

/** The whole work; where there is no room for it only the handles, or the values that can be seen. */
function wishesOfTool(
  { values, handles: arrows, held, changed }: PlaceOfWork,
  { meets, liesIn }: PlaceTests,
  view: Room,
  { covers = [] }: CardLayout,
  { starts, wasMoved }: { readonly starts: boolean; readonly wasMoved: boolean },
): readonly Wish[] {
  const points = values.map((point) => [point]);
  const handles = [...points, ...arrows];
  // A large part may well reach under buttons and panels, but not what is to be taken hold of.
  const isCovered = covers.some((cover) => handles.some((piece) => meets(piece, cover)));
  // Making room for one tool after another pushes the model down, until the next one's arrows lie below the view.
  const isOutOfReach = starts && handles.some((piece) => !liesIn(piece, view));
  // A view that was moved for one preview may leave the next one half outside.
  const isAstray = wasMoved && changed.some((piece) => !liesIn(piece, view));
  return [
    { pieces: [...handles, ...held, ...changed], isLost: isCovered || isOutOfReach || isAstray },
    { pieces: handles, isLost: isCovered || isOutOfReach },
    { pieces: points.filter((piece) => meets(piece, view)), isLost: isCovered },
  ];
}

/** Of a view that the user has chosen, only what the card's growth has taken is given back. */
function wishInUsersView(
  { values }: PlaceOfWork,
  { meets }: PlaceTests,
  view: Room,
  card: Room,
  formerCard: Room,
): Wish {
  const wasFree = (piece: Piece): boolean => meets(piece, view) && !meets(piece, around(formerCard));
  const hasGrown = card.bottom > formerCard.bottom;
  return { pieces: hasGrown ? values.map((point) => [point]).filter(wasFree) : [], isLost: false };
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

/** Where pieces are seen. */
type PlaceTests = Readonly<Record<"meets" | "liesIn", (piece: Piece, room: Room) => boolean>>;

function placeTests(pose: CameraPose, { width, height }: ViewSize): PlaceTests {
  const matrix = viewProjection(pose, width / height);
  const extentOf = (piece: Piece): Room => {
    const places = piece.map((point) => projectToScreen(matrix, point, width, height)).filter((at) => at !== null);
    const [xs, ys] = [places.map(([x]) => x), places.map(([, y]) => y)];
    return { left: Math.min(...xs), right: Math.max(...xs), top: Math.min(...ys), bottom: Math.max(...ys) };
  };
  return {
    meets(piece, { left, right, top, bottom }) {
      const extent = extentOf(piece);
      return extent.right > left && extent.left < right && extent.bottom > top && extent.top < bottom;
    },
    liesIn(piece, { left, right, top, bottom }) {
      const extent = extentOf(piece);
      return extent.left >= left && extent.right <= right && extent.top >= top && extent.bottom <= bottom;
    },
  };
}

function isSameView(a: CameraPose, b: CameraPose): boolean {
  const shift = vecDistance(a.target, b.target) + Math.abs(a.distance - b.distance);
  const turns = [a.yaw - b.yaw, a.pitch - b.pitch, (a.roll ?? 0) - (b.roll ?? 0)];
  return shift < 1e-6 * a.distance && turns.every((turn) => Math.abs(Math.sin(turn / 2)) < 1e-6);
}
