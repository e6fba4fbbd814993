/*
 * Turns the state of the section view into the rows of its card, and holds the handlers that those
 * rows call. The rows are built anew from the view that is passed in, while changes go to the
 * document store and the face-pick store, from which the next set of rows is made. Choosing a
 * plane has three outcomes: an axis is set, the cut goes to the selected planar face, or the view
 * waits for a face to be clicked. Some rows exist only while they have something to act on, such
 * as background edges for the cut alone.
 */
import { WORLD_AXES } from "#foundation/model/references/axis-refs.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { ViewState } from "#store/document/view-state.ts";

import { sectionFacePickStore, setSectionFacePick } from "./face-pick.ts";
import { lookAtSection, showSectionOnly } from "./section-actions.ts";
import { sectionAtFace, selectedPlanarFace } from "./section-at-face.ts";

/**
 * Matches the mark only at the end of a label: "Face of lid (turned)" becomes "Face of lid", and
 * the same words further in stay.
 */
const TURNED = / \(turned\)$/u;

/**
 * The value is an axis name or "face". With "face", a selected planar face is cut at once;
 * otherwise the choice toggles the waiting, which is why the row has to report repeated clicks
 * too.
 */
function choosePlane(value: string): void {
  const state = documentStore.getState();
  const axis = WORLD_AXES.find((name) => name === value);
  const face = selectedPlanarFace(state);
  if (axis) state.setSectionAxis(axis);
  // The face is tried only when no axis matched, and sectionAtFace itself reports whether the cut
  // was made.
  const isDone = axis !== undefined || (face !== null && sectionAtFace(state, face.bodyId, face.faceKey));
  const isPicking = !isDone && !sectionFacePickStore.getState().isOn;
  // The model has to be back in view before the wait begins, or there would be no faces to click.
  if (isPicking && state.viewState.sectionOnly) showSectionOnly(state, false);
  setSectionFacePick(isPicking);
}

/** Takes back how the plane was tilted; it stays where it was turned about. */
function squareSection(): void {
  const state = documentStore.getState();
  const { sectionPlane: plane } = state.viewState;
  // Without a base normal the plane was never turned, so there is nothing to take back.
  if (!plane?.base) return;
  const label = plane.label.replace(TURNED, "");
  state.setSectionPlane({ ...plane, normal: plane.base, tilt: [0, 0], label });
}

export interface SectionPanelState {
  readonly view: ViewState;
  readonly isPicking: boolean;
  /** An open sketch takes all clicks. */
  readonly isSketching: boolean;
}

/** How the model is cut, for the card. */
export function sectionPanelOptions({ view, isPicking, isSketching }: SectionPanelState): readonly ToolOption[] {
  const { sectionAxis: axis, sectionPlane: plane, sectionOnly, sectionBackground, sectionFlipped } = view;
  // A base alone is not enough: after squaring, the tilt is [0, 0] and the button for it goes
  // away.
  const isTurned = plane?.base !== undefined && (plane.tilt ?? []).some((angle) => angle !== 0);
  const state = documentStore.getState();
  return [
    {
      kind: "choice",
      id: "plane",
      label: "Plane",
      ariaLabel: "Section plane",
      value: plane || isPicking ? "face" : axis,
      // For another face, or to stop waiting for one.
      repeats: true,
      options: [
        ...WORLD_AXES.map((name) => ({ value: name, label: name })),
        { value: "face", label: "Face", disabled: isSketching && !plane },
      ],
      onChange: choosePlane,
    },
    {
      kind: "number",
      id: "offset",
      label: "Offset",
      ariaLabel: plane ? "Offset from face" : `${axis} offset`,
      value: view.sectionOffset,
      unit: "mm",
      onCommit: (offset) => state.setSectionOffset(offset),
    },
    {
      kind: "choice",
      id: "show",
      label: "Show",
      ariaLabel: "Section only",
      advanced: true,
      value: sectionOnly ? "2d" : "3d",
      defaultValue: "3d",
      options: [
        { value: "3d", label: "Model" },
        { value: "2d", label: "Section only" },
      ],
      // Reads the store at the moment of the change, since showSectionOnly works from the whole
      // state that it is given.
      onChange: (value) => showSectionOnly(documentStore.getState(), value === "2d"),
    },
    ...(sectionOnly
      ? [
          {
            kind: "toggle",
            id: "background",
            label: "Background edges",
            advanced: true,
            value: sectionBackground,
            onChange: (isOn: boolean) => state.setViewToggle("sectionBackground", isOn),
          } as const,
        ]
      : []),
    {
      kind: "action",
      id: "flip",
      label: "",
      text: sectionFlipped ? "Flipped" : "Flip",
      ariaLabel: "Flip section",
      advanced: true,
      icon: "flip",
      onRun: () => state.setSectionFlipped(!sectionFlipped),
    },
    ...(isTurned
      ? [
          {
            kind: "action",
            id: "resetTurn",
            label: "",
            text: "Square it",
            ariaLabel: "Reset section turn",
            advanced: true,
            icon: "reset",
            onRun: squareSection,
          } as const,
        ]
      : []),
    { kind: "action", id: "lookAt", label: "", text: "Look at it", ariaLabel: "Look at section", onRun: lookAtSection },
  ];
}
