import { DISPLAY_UNITS } from "#foundation/basics/text/display-units.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { DEFAULT_FOV_DEG, MAX_FOV_DEG, MIN_FOV_DEG } from "../camera/camera-pose.ts";
import { PROJECTION_MODES } from "../camera/field-of-view.ts";

import { parseImageExportSettings } from "./image-export-settings.ts";
import { parseSnapSwitches } from "./snap-switches.ts";
import { booleanOr, idList, numberWithin, oneOf } from "./stored-values.ts";

export const ACCENTS = [
  { id: "blue", label: "Blue" },
  { id: "teal", label: "Teal" },
  { id: "violet", label: "Violet" },
  { id: "green", label: "Green" },
  { id: "pink", label: "Pink" },
] as const;

export const THEMES = [
  { id: "light", label: "Light" },
  { id: "dark", label: "Dark" },
  { id: "system", label: "System" },
] as const;

/** How the mouse navigates: our own scheme first, then those of other programs. */
export const NAVIGATION_PRESET_IDS = [
  "vovarovad",
  "redov3e",
  "redov3eClassic",
  "alias",
  "blender",
  "catia",
  "fusion",
  "nx",
  "onshape",
  "plasticity",
  "rhino",
  "sketchup",
  "solidworks",
] as const;

const idsOf = <const Id>(choices: readonly { readonly id: Id }[]): readonly Id[] => choices.map(({ id }) => id);

/** The user's settings on this device; they are no part of a project. */
export type Preferences = ReturnType<typeof readPreferences>;

/**
 * Reads what was stored. Four settings have had other defaults: where the user never chose, as the flag beside each
 * tells, the default of today holds whatever was stored. Records from before the flags count as chosen with a value
 * that was never a default.
 */
function readPreferences(stored: Readonly<Record<string, unknown>>) {
  const { labels, navigationPreset, projection, renderQuality } = stored;
  const labelsChosen = booleanOr(stored.labelsChosen, labels === "icons");
  const navigationPresetChosen = booleanOr(
    stored.navigationPresetChosen,
    navigationPreset === "fusion" || navigationPreset === "solidworks",
  );
  const projectionChosen = booleanOr(
    stored.projectionChosen,
    projection === "orthographic" || projection === "adaptive",
  );
  const renderQualityChosen = booleanOr(stored.renderQualityChosen, renderQuality === "standard");

  return {
    units: oneOf(stored.units, DISPLAY_UNITS, "mm"),
    gridVisible: booleanOr(stored.gridVisible, true),
    /** In millimetres, for new sessions. */
    gridStep: numberWithin(stored.gridStep, 0.01, 1000, 5),
    /** When the names of the side toolbars' icons are shown: never, under the pointer, or always. */
    labels: oneOf(labelsChosen ? labels : undefined, ["icons", "hover", "always"], "always"),
    labelsChosen,
    undoRedoPlacement: oneOf(stored.undoRedoPlacement, ["titleBar", "bottomBar"], "bottomBar"),
    accent: oneOf(stored.accent, idsOf(ACCENTS), "blue"),
    /** Single letters run commands; otherwise typing one starts the command search. */
    singleKeyHotkeys: booleanOr(stored.singleKeyHotkeys, true),
    navigationPreset: oneOf(navigationPresetChosen ? navigationPreset : undefined, NAVIGATION_PRESET_IDS, "vovarovad"),
    navigationPresetChosen,
    reverseWheelZoom: booleanOr(stored.reverseWheelZoom, false),
    theme: oneOf(stored.theme, idsOf(THEMES), "dark"),
    projection: oneOf(projectionChosen ? projection : undefined, idsOf(PROJECTION_MODES), "orthographic"),
    projectionChosen,
    /** In degrees, for views in perspective. */
    fov: numberWithin(stored.fov, MIN_FOV_DEG, MAX_FOV_DEG, DEFAULT_FOV_DEG),
    orbitAround: oneOf(stored.orbitAround, ["cursor", "selection", "centre"], "cursor"),
    animateCamera: booleanOr(stored.animateCamera, true),
    /** The horizon stays level. */
    keepZUp: booleanOr(stored.keepZUp, true),
    /** "high" adds ambient occlusion and a shadow on the ground. */
    renderQuality: oneOf(renderQualityChosen ? renderQuality : undefined, ["high", "standard"], "high"),
    renderQualityChosen,
    imageExport: parseImageExportSettings(stored.imageExport),
    /** Where the panel was dragged to, in pixels; null is its own place. */
    measurePanelPosition: screenPosition(stored.measurePanelPosition),
    showHomeOnStartup: booleanOr(stored.showHomeOnStartup, true),
    /** A project opens again with the camera, section and rollback that it was left with. */
    reopenAsLeft: booleanOr(stored.reopenAsLeft, true),
    projectSidebar: booleanOr(stored.projectSidebar, false),
    snaps: parseSnapSwitches(stored.snaps),
    snapHints: booleanOr(stored.snapHints, true),
    /** Which of the selected items a new constraint leaves in place. */
    constraintKeep: oneOf(stored.constraintKeep, ["first", "last"], "first"),
    /** The user's keys by command id; an empty text takes the command's own key away. */
    shortcuts: shortcutOverrides(stored.shortcuts),
    /** Every click adds to the selection. */
    selectionExtension: booleanOr(stored.selectionExtension, false),
    tabletLayout: oneOf(stored.tabletLayout, ["auto", "on", "off"], "auto"),
    /** The hand that holds the pen; the tools stand on the other side. */
    handedness: oneOf(stored.handedness, ["right", "left"], "right"),
    /** Whether fingers draw in sketches: until a pen is used, never, or always. */
    fingerDrawing: oneOf(stored.fingerDrawing, ["auto", "pen", "touch"], "auto"),
    /** Pen strokes become lines, arcs, circles and rectangles. */
    penShapes: booleanOr(stored.penShapes, true),
    scribbleErase: booleanOr(stored.scribbleErase, true),
    palmRejection: booleanOr(stored.palmRejection, true),
    numericKeypad: oneOf(stored.numericKeypad, ["auto", "on", "off"], "auto"),
    /** The view glides on after a flick. */
    touchInertia: booleanOr(stored.touchInertia, true),
    twistRoll: booleanOr(stored.twistRoll, true),
    touchUndoGestures: booleanOr(stored.touchUndoGestures, true),
    /** A pen has been used on this device. */
    penSeen: booleanOr(stored.penSeen, false),
    checkStatus: oneOf(stored.checkStatus, ["badge", "off"], "badge"),
    /** Kinds of printability findings. */
    hiddenPrintFindings: idList(stored.hiddenPrintFindings),
    collapsedPanels: idList(stored.collapsedPanels),
  } as const;
}

function screenPosition(value: unknown): { readonly x: number; readonly y: number } | null {
  if (!isRecord(value)) return null;
  const { x, y } = value;
  const onScreen = [x, y].every((pixels) => isFiniteNumber(pixels) && pixels >= 0 && pixels <= 20_000);
  return onScreen && isFiniteNumber(x) && isFiniteNumber(y) ? { x, y } : null;
}

function shortcutOverrides(value: unknown): Readonly<Record<string, string>> {
  if (!isRecord(value)) return {};
  const entries = Object.entries(value).flatMap(([commandId, keys]) =>
    isString(keys) && keys.length <= 40 && commandId.length <= 80 ? [[commandId, keys] as const] : [],
  );
  return Object.fromEntries(entries);
}

export const DEFAULT_PREFERENCES: Preferences = readPreferences({});

/** Takes what is good of a stored text, and defaults for the rest. */
export function parsePreferences(text: string | null): Preferences {
  try {
    const stored: unknown = JSON.parse(text ?? "null");
    return isRecord(stored) ? readPreferences(stored) : DEFAULT_PREFERENCES;
  } catch {
    return DEFAULT_PREFERENCES;
  }
}

/** Whether `parsePreferences` had to put a default in the place of something that was stored. */
export function arePreferencesDamaged(text: string): boolean {
  try {
    const stored: unknown = JSON.parse(text);
    if (!isRecord(stored)) return true;
    const read: Readonly<Record<string, unknown>> = readPreferences(stored);
    return Object.entries(read).some(([key, value]) => {
      // A former default, which the user never chose, is no loss.
      if (!(key in stored) || read[`${key}Chosen`] === false) return false;
      return typeof value === "object" ? typeof stored[key] !== "object" : stored[key] !== value;
    });
  } catch {
    return true;
  }
}

/** A twist of two fingers can't roll a view whose horizon stays level. */
export const twistRollEnabled = ({ twistRoll, keepZUp }: Pick<Preferences, "twistRoll" | "keepZUp">): boolean =>
  twistRoll && !keepZUp;
