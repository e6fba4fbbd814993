import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { PointerType } from "#view/input/pointer-event.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import type { SnapView } from "#view/snapping/snap-view.ts";

/** The pointer at one moment of a drag. Places are in logical pixels of the page. */
export interface DragPointer {
  readonly place: Vec2;
  readonly type: PointerType;
  /** Shift is held: the value follows the pointer alone. */
  readonly free: boolean;
  /** Null while the view has no size. */
  readonly view: SnapView | null;
  readonly ray: Ray | null;
  pickAt(place: Vec2): PickTarget | null;
  rayAt(place: Vec2): Ray | null;
}

/** What one drag of a tool's own handle does, from the press to the release. */
export interface DragSession {
  move(pointer: DragPointer): void;
  /** Also called when the drag is abandoned. */
  end?(): void;
  /** Puts back what the drag has changed. */
  readonly revert?: () => void;
  /** The Move gizmo would stand in the way. */
  readonly hidesGizmo?: boolean;
}
