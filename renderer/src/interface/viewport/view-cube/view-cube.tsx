/*
 * Draws a cube that turns with the camera, and reports what is done on it through callbacks; it
 * doesn't change the pose itself. `placeFaces` turns the pose into a CSS matrix for each face, and
 * each face holds nine buttons. A button's `data-cell` name ties the parts together: the press
 * handlers and keyboard clicks read it from the event, and `choose` finds the face and cell for it
 * again. The arrow keys move the focus through the same buttons in document order.
 */
import { memo, useRef, useState, type KeyboardEvent, type PointerEvent, type ReactNode } from "react";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { PROJECTION_MODES, type ProjectionMode } from "#foundation/viewing/camera/field-of-view.ts";
import { rollPlanView } from "#foundation/viewing/camera/level-camera.ts";
import type { StandardView } from "#foundation/viewing/camera/standard-views.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { ContextMenu, MenuSeparator } from "#interface/kit/menus/menu.tsx";

import {
  cellDirection,
  cellLabel,
  CUBE_CELLS,
  CUBE_FACES,
  CUBE_PERSPECTIVE_PX,
  isFacingCube,
  placeFaces,
  type CubeFace,
} from "./cube-faces.ts";

import "./view-cube.css";

interface ViewCubeProps {
  readonly pose: CameraPose;
  /**
   * While this is set, quarter turns are offered only where `rollPlanView` finds a pose.
   */
  readonly keepZUp: boolean;
  readonly projection: ProjectionMode;
  /** The pointer has come from the view onto the cube. */
  readonly onEnter: () => void;
  readonly onView: (view: StandardView) => void;
  /**
   * Gets a vector of length 1, for edge and corner cells; the centre of a face goes to `onView` by
   * name.
   */
  readonly onDirection: (direction: Vec3) => void;
  /**
   * Pixels since the last pointer event, not since the press.
   */
  readonly onOrbit: (dx: number, dy: number) => void;
  readonly onHome: () => void;
  readonly onFit: () => void;
  /** Anticlockwise. */
  readonly onRoll: (degrees: number) => void;
  readonly onProjection: (projection: ProjectionMode) => void;
  readonly onSaveView: () => void;
}

/** How far a press on the cube moves before it turns the view. */
const DRAG_PX = 4;

/**
 * A press from pointer down to up. `x` and `y` stay where it began, to measure against `DRAG_PX`;
 * `lastX` and `lastY` follow the pointer.
 */
interface Press {
  /**
   * Kept from the start, because once the pointer is captured, later events have the fieldset as
   * their target.
   */
  readonly cell: string;
  readonly x: number;
  readonly y: number;
  readonly isDrag: boolean;
  readonly lastX: number;
  readonly lastY: number;
}

const TURNS = [
  { degrees: 90, label: "Rotate view 90° counter-clockwise", icon: "M4 9a5 5 0 1 1 2 3.500M4 5v4h4" },
  { degrees: -90, label: "Rotate view 90° clockwise", icon: "M12 9a5 5 0 1 0-2 3.500M12 5v4h-4" },
];

/** A press on a cell chooses it, unless it has turned into a drag. */
function useCubePress(choose: (cell: string) => void, drag: (dx: number, dy: number) => void) {
  // A ref rather than state, so that moves don't render the cube by themselves and the handlers
  // read the latest press.
  const press = useRef<Press>(null);
  return {
    onPointerDown(event: PointerEvent<HTMLElement>): void {
      event.stopPropagation();
      const cell = cellAt(event.target);
      // Presses on the turn buttons have no cell, so they aren't captured and stay with those
      // buttons.
      if (event.button !== 0 || cell === undefined) return;
      // Keeps the drag going when the pointer leaves the cube.
      event.currentTarget.setPointerCapture(event.pointerId);
      const { clientX: x, clientY: y } = event;
      press.current = { cell, x, y, isDrag: false, lastX: x, lastY: y };
    },
    onPointerMove(event: PointerEvent<HTMLElement>): void {
      event.stopPropagation();
      const current = press.current;
      if (!current) return;
      const { clientX, clientY } = event;
      // Once a drag, it stays one, even if the pointer comes back to its start. A move by (3, 2)
      // is 3.6 px and still a click; (4, 0) is a drag.
      const isDrag = current.isDrag || Math.hypot(clientX - current.x, clientY - current.y) >= DRAG_PX;
      // Movement before the threshold isn't made up for: steps of 3 and then 2 px to the right
      // report only the 2.
      if (isDrag) drag(clientX - current.lastX, clientY - current.lastY);
      press.current = { ...current, isDrag, lastX: clientX, lastY: clientY };
    },
    onPointerUp(event: PointerEvent<HTMLElement>): void {
      event.stopPropagation();
      const current = press.current;
      // Cleared first, so that moves without a pressed button do nothing.
      press.current = null;
      if (current && !current.isDrag) choose(current.cell);
    },
    onPointerCancel(): void {
      // A cancelled press chooses nothing.
      press.current = null;
    },
  };
}

/** Shows how the model is turned, and turns it. */
export function ViewCube(props: ViewCubeProps): ReactNode {
  const { pose, keepZUp, onEnter, onView, onDirection, onOrbit, onHome, onRoll } = props;
  const [menu, setMenu] = useState<{ readonly x: number; readonly y: number } | null>(null);
  // Depths lie between −48 and 48, so the 49 added below keeps each `zIndex` between 1 and 97.
  const faces = placeFaces(pose);
  // The face nearest to the viewer; its centre is the one cell that the Tab key reaches. On equal
  // depths the earlier face in `CUBE_FACES` stays.
  const front = faces.reduce((nearest, face) => (face.depth > nearest.depth ? face : nearest));
  // A quarter turn is offered only when a face is looked at straight. The answer for 90° stands
  // for both directions.
  const canRoll = isFacingCube(pose) && (!keepZUp || rollPlanView(pose, 90) !== null);

  // Names are unique across the cube, so at most one face matches. Undefined matches none, which
  // makes a keyboard click on a turn button harmless here.
  const choose = (name: string | undefined): void => {
    for (const face of CUBE_FACES) {
      const cell = CUBE_CELLS.find(({ column, row }) => cellName(face, column, row) === name);
      if (!cell) continue;
      // "front:0:0" asks for the front view by name, "front:1:0" for the direction halfway between
      // front and right.
      if (cell.column === 0 && cell.row === 0) onView(face.name);
      else onDirection(cellDirection(face, cell));
    }
  };

  const pressHandlers = useCubePress(choose, onOrbit);

  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- a drag begins on any of the buttons
    <fieldset
      className="kor-cube"
      aria-label="View cube: click a face, edge or corner for that view, drag to orbit, double-click for the home view; arrow keys move between its cells"
      onPointerEnter={onEnter}
      {...pressHandlers}
      // A click without a pointer comes from the keyboard.
      onClick={({ detail, target }) => detail === 0 && choose(cellAt(target))}
      onDoubleClick={({ target }) => target instanceof Element && !target.closest(".kor-cube-roll") && onHome()}
      onKeyDown={moveBetweenCells}
      onContextMenu={(event) => {
        // Keeps the browser's own menu away, and the event from handlers further up.
        event.preventDefault();
        event.stopPropagation();
        setMenu({ x: event.clientX, y: event.clientY });
      }}
    >
      <div className="kor-cube-body">
        {faces.map(({ face, matrix, visible, depth }) => (
          <div
            key={face.name}
            className="kor-cube-face"
            data-face={face.name}
            data-visible={visible}
            style={{
              transform: `perspective(${CUBE_PERSPECTIVE_PX}px) matrix3d(${matrix.map((part) => part.toFixed(6)).join()})`,
              zIndex: Math.round(depth) + 49,
            }}
          >
            <FaceCells face={face} isFront={face === front.face} />
          </div>
        ))}
      </div>
      {canRoll &&
        TURNS.map(({ degrees, label, icon }) => (
          <Tooltip key={degrees} content={label} side="top" contents>
            <button
              type="button"
              className="kor-cube-roll"
              data-turn={degrees}
              aria-label={label}
              onClick={() => onRoll(degrees)}
            >
              <svg width="16" height="16" fill="none" stroke="currentColor" strokeWidth="1.500" aria-hidden>
                <path d={icon} />
              </svg>
            </button>
          </Tooltip>
        ))}
      {menu && <CubeMenu {...props} {...menu} onClose={() => setMenu(null)} />}
    </fieldset>
  );
}

/**
 * `choose` compares these names as a whole, so the buttons must get theirs from here too.
 */
const cellName = ({ name }: CubeFace, column: number, row: number): string => `${name}:${column}:${row}`;

/**
 * Looks at the target itself, not at what is around it; an icon's SVG element isn't an
 * `HTMLElement` and gives none.
 */
const cellAt = (target: EventTarget): string | undefined =>
  target instanceof HTMLElement ? target.dataset.cell : undefined;

/** They stay as they are while the cube turns. */
const FaceCells = memo(({ face, isFront }: { readonly face: CubeFace; readonly isFront: boolean }): ReactNode =>
  CUBE_CELLS.map(({ column, row }) => {
    // The centre alone shows the face's name; the other cells have just their `aria-label`.
    const isCentre = column === 0 && row === 0;
    const name = cellName(face, column, row);
    return (
      <button
        key={name}
        type="button"
        data-cell={name}
        aria-label={cellLabel(face, { column, row })}
        tabIndex={isFront && isCentre ? 0 : -1}
      >
        {isCentre && face.label}
      </button>
    );
  }),
);

/**
 * Cells follow each other row by row, three to a row, so a step of 3 is the row above or below.
 */
const CELL_STEPS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -3, ArrowDown: 3 };

/**
 * Moves the focus only; Enter on the focused button then chooses the cell.
 */
function moveBetweenCells(event: KeyboardEvent<HTMLElement>): void {
  const step = CELL_STEPS[event.key];
  // Nine cells for each visible face, in the order of `CUBE_FACES`. ArrowRight on the last cell of
  // a face, index 8, thus goes on to the first of the next visible one, index 9.
  const cells = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-visible="true"] [data-cell]')];
  const at = cells.findIndex((cell) => cell === document.activeElement);
  // Other keys, and arrows pressed while no visible cell has the focus, are left to other
  // handlers.
  if (step === undefined || at < 0) return;
  event.preventDefault();
  event.stopPropagation();
  // Held at both ends: ArrowUp from index 1 would give −2 and goes to 0.
  cells[Math.min(cells.length - 1, Math.max(0, at + step))]?.focus();
}

/**
 * The place is that of the right click, in client coordinates.
 */
interface CubeMenuProps extends ViewCubeProps {
  readonly x: number;
  readonly y: number;
  readonly onClose: () => void;
}

function CubeMenu({ x, y, projection, onHome, onFit, onProjection, onSaveView, onClose }: CubeMenuProps): ReactNode {
  return (
    <ContextMenu x={x} y={y} ariaLabel="View cube" onClose={onClose}>
      <MenuItem onSelect={onHome}>Home view</MenuItem>
      <MenuItem onSelect={onFit}>Zoom to fit</MenuItem>
      <MenuSeparator />
      {PROJECTION_MODES.map(({ id, label, hint }) => (
        <MenuItem key={id} radio checked={id === projection} title={hint} onSelect={() => onProjection(id)}>
          {label}
        </MenuItem>
      ))}
      <MenuSeparator />
      <MenuItem onSelect={onSaveView}>Save view</MenuItem>
    </ContextMenu>
  );
}
