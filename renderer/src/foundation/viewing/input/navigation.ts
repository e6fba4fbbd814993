/*
 * Holds the navigation schemes as data and answers what a press, a drag or a wheel turn means in a
 * given scheme. Short gesture texts are expanded into bindings once, when the module loads;
 * lookups then compare the button and all three modifiers. Chords are kept apart from bindings
 * because they depend on the set of buttons held during a drag. The descriptions for the user are
 * built from the same bindings and chords, so they follow a change in a scheme, whereas the
 * summaries are plain text and must be edited by hand.
 */
import type { NAVIGATION_PRESET_IDS, Preferences } from "../preferences/preferences.ts";

export type NavigationAction = "orbit" | "pan" | "zoom";
type BoundAction = NavigationAction | "select";

/**
 * The numbers that browsers give in a mouse event's `button`. They also index BUTTON_BITS and
 * BUTTON_LABELS, so those lists must keep this order.
 */
export const LEFT_BUTTON = 0;
export const MIDDLE_BUTTON = 1;
export const RIGHT_BUTTON = 2;
type MouseButton = typeof LEFT_BUTTON | typeof MIDDLE_BUTTON | typeof RIGHT_BUTTON;

export interface Modifiers {
  readonly shift: boolean;
  readonly ctrl: boolean;
  readonly alt: boolean;
}
const NO_MODIFIERS: Modifiers = { shift: false, ctrl: false, alt: false };

/**
 * A modifier left out here would match no press, since the lookup compares with `===` and
 * undefined isn't false; `bind` therefore fills in all three.
 */
interface MouseBinding extends Partial<Modifiers> {
  readonly button: MouseButton;
  readonly action: BoundAction;
}

/** A second button, pressed while the first is held, switches what the drag does. */
interface ButtonChord {
  /**
   * The button that began the drag; `press` is the one added later. The same two buttons in the
   * other order are a different chord.
   */
  readonly held: MouseButton;
  readonly press: MouseButton;
  readonly action: NavigationAction;
}

/** How a mouse navigates. */
export interface NavigationPreset {
  /**
   * Limited to the ids that the preferences know, so a scheme can't be added here alone.
   */
  readonly id: (typeof NAVIGATION_PRESET_IDS)[number];
  readonly label: string;
  readonly summary: string;
  /** "forward" is away from the user. */
  readonly wheelZoomIn: "forward" | "backward";
  readonly bindings: readonly MouseBinding[];
  readonly chords: readonly ButtonChord[];
}

/** A drag as people write it: "Shift+L", with the first letter of the button. */
type Gesture = `${"" | "Shift+" | "Ctrl+" | "Alt+" | "Shift+Alt+"}${"L" | "M" | "R"}`;

const BUTTON_OF = { L: LEFT_BUTTON, M: MIDDLE_BUTTON, R: RIGHT_BUTTON } as const;
const BUTTON_LETTERS = ["L", "M", "R"] as const;

/** No two bindings of a preset share a gesture. */
const bind = (gestures: Partial<Readonly<Record<Gesture, BoundAction>>>): readonly MouseBinding[] =>
  Object.entries(gestures).flatMap(([gesture, action]) => {
    // The button is the last letter and modifiers end in "+", so "Shift+Alt+M" becomes the middle
    // button with shift and alt true and ctrl false.
    const letter = BUTTON_LETTERS.find((candidate) => gesture.endsWith(candidate));
    // Object.entries gives the keys as plain strings, so the type checker can't rule out a text
    // without a button letter.
    if (!letter) return [];
    const held = (name: string): boolean => gesture.includes(`${name}+`);
    return [{ button: BUTTON_OF[letter], shift: held("Shift"), ctrl: held("Ctrl"), alt: held("Alt"), action }];
  });

/**
 * Alt with the left button stays unbound. Schemes spread this last, so it would override a gesture
 * of the same name written before it; a scheme that uses Shift or Ctrl with the left button for
 * something else must list its own, as Redov3E Classic does.
 */
const SELECT_WITH_LEFT = { L: "select", "Shift+L": "select", "Ctrl+L": "select" } as const;

/**
 * Wheel direction and chords are optional: a scheme zooms in away from the user and has no chords
 * unless it says otherwise.
 */
const preset = (
  id: NavigationPreset["id"],
  label: string,
  summary: string,
  gestures: Partial<Readonly<Record<Gesture, BoundAction>>>,
  { wheelZoomIn = "forward", chords = [] }: Partial<Pick<NavigationPreset, "wheelZoomIn" | "chords">> = {},
): NavigationPreset => ({ id, label, summary, wheelZoomIn, bindings: bind(gestures), chords });

/**
 * Kept as a constant because it is also the fallback for unknown ids, and because
 * `presetForPointer` recognizes it by identity. The list must hold this very object: with a copy,
 * pens would go on orbiting with their tip.
 */
const DEFAULT_PRESET = preset(
  "vovarovad",
  "VovaroVAD (default)",
  "Left drag orbits, middle or Shift + left drag pans, right drag selects with a box, wheel zooms.",
  {
    L: "orbit",
    "Shift+L": "pan",
    "Ctrl+L": "orbit",
    M: "pan",
    "Shift+M": "pan",
    R: "select",
    "Shift+R": "select",
    "Ctrl+R": "select",
  },
);
const RIGHT_DRAG_PRESET = preset(
  "redov3e",
  "Redov3E Default",
  "Right drag orbits, middle or Shift + right drag pans, left drag selects, wheel zooms.",
  { "Shift+R": "pan", R: "orbit", M: "pan", ...SELECT_WITH_LEFT },
);

/** In the order in which people choose from them: our own, then those of other programs. */
export const NAVIGATION_PRESETS: readonly NavigationPreset[] = [
  DEFAULT_PRESET,
  RIGHT_DRAG_PRESET,
  preset(
    "redov3eClassic",
    "Redov3E Classic",
    "Modifier keys as with the pen: Shift + left drag orbits, Ctrl + left drag pans, Alt + left drag zooms; right drag orbits, Shift + right drag pans.",
    { "Shift+L": "orbit", "Ctrl+L": "pan", "Alt+L": "zoom", L: "select", "Shift+R": "pan", R: "orbit", M: "pan" },
  ),
  preset(
    "alias",
    "Alias style",
    "Shift + Alt + left drag tumbles, Shift + Alt + middle drag tracks, Shift + Alt + right drag dollies, wheel zooms.",
    { "Shift+Alt+L": "orbit", "Shift+Alt+M": "pan", "Shift+Alt+R": "zoom", M: "pan", ...SELECT_WITH_LEFT },
  ),
  preset(
    "blender",
    "Blender style",
    "Middle drag orbits, Shift + middle drag pans, Ctrl + middle drag zooms, left drag selects, wheel zooms.",
    { "Shift+M": "pan", "Ctrl+M": "zoom", M: "orbit", ...SELECT_WITH_LEFT },
  ),
  preset(
    "catia",
    "CATIA style",
    "Middle drag pans; hold the middle button and press the left or right one to rotate; Ctrl + middle drag zooms; wheel zooms.",
    { "Ctrl+M": "zoom", M: "pan", ...SELECT_WITH_LEFT },
    {
      chords: [
        { held: MIDDLE_BUTTON, press: LEFT_BUTTON, action: "orbit" },
        { held: MIDDLE_BUTTON, press: RIGHT_BUTTON, action: "orbit" },
      ],
    },
  ),
  preset(
    "fusion",
    "Fusion 360 style",
    "Shift + middle drag orbits, middle drag pans, left drag selects, wheel zooms.",
    { "Shift+M": "orbit", M: "pan", ...SELECT_WITH_LEFT },
  ),
  preset(
    "nx",
    "NX style",
    "Middle drag rotates, Shift + middle (or middle + right) drag pans, Ctrl + middle (or left + middle) drag zooms; wheel towards you zooms in.",
    { "Shift+M": "pan", "Ctrl+M": "zoom", M: "orbit", ...SELECT_WITH_LEFT },
    {
      wheelZoomIn: "backward",
      chords: [
        { held: MIDDLE_BUTTON, press: RIGHT_BUTTON, action: "pan" },
        { held: MIDDLE_BUTTON, press: LEFT_BUTTON, action: "zoom" },
      ],
    },
  ),
  preset(
    "onshape",
    "Onshape style",
    "Right drag rotates, Ctrl + right or middle drag pans, left drag selects, wheel zooms.",
    { "Ctrl+R": "pan", R: "orbit", M: "pan", ...SELECT_WITH_LEFT },
  ),
  preset(
    "plasticity",
    "Plasticity style",
    "Middle drag orbits, right drag pans, Ctrl + middle drag zooms, left drag selects, wheel zooms.",
    { "Ctrl+M": "zoom", M: "orbit", R: "pan", ...SELECT_WITH_LEFT },
  ),
  preset(
    "rhino",
    "Rhino style",
    "Right drag rotates, Shift + right drag pans, Ctrl + right drag zooms, left drag selects, wheel zooms.",
    { "Shift+R": "pan", "Ctrl+R": "zoom", R: "orbit", M: "pan", ...SELECT_WITH_LEFT },
  ),
  preset(
    "sketchup",
    "SketchUp style",
    "Middle drag orbits, Shift + middle drag pans, left drag selects, wheel zooms.",
    { "Shift+M": "pan", M: "orbit", ...SELECT_WITH_LEFT },
  ),
  preset(
    "solidworks",
    "SolidWorks style",
    "Middle drag orbits, Ctrl + middle drag pans, Shift + middle drag zooms, left drag selects; wheel towards you zooms in.",
    { "Ctrl+M": "pan", "Shift+M": "zoom", M: "orbit", ...SELECT_WITH_LEFT },
    { wheelZoomIn: "backward" },
  ),
];

/**
 * Never fails: an id that is not in the list, such as one from old settings, gives the default
 * scheme.
 */
export const navigationPresetById = (id: string): NavigationPreset =>
  NAVIGATION_PRESETS.find((candidate) => candidate.id === id) ?? DEFAULT_PRESET;

/** The tip of a pen selects, so the default scheme, which orbits with the left button, isn't for it. */
export const presetForPointer = (chosen: NavigationPreset, pointerType: string): NavigationPreset =>
  pointerType === "pen" && chosen === DEFAULT_PRESET ? RIGHT_DRAG_PRESET : chosen;

/** The modifiers must be exactly those of the binding. */
export const mouseBindingAction = (
  { bindings }: NavigationPreset,
  button: number,
  { shift, ctrl, alt }: Modifiers,
): BoundAction | null =>
  bindings.find(
    (binding) => binding.button === button && binding.shift === shift && binding.ctrl === ctrl && binding.alt === alt,
  )?.action ?? null;

/** A button's bit in the set of held buttons. */
const BUTTON_BITS = [1, 4, 2] as const;

/** What a drag does while further buttons are held; null without a chord. */
export const chordAction = (
  { chords }: NavigationPreset,
  dragButton: number,
  buttons: number,
): NavigationAction | null =>
  chords.find(
    ({ held, press }) => held === dragButton && (buttons & BUTTON_BITS[held]) > 0 && (buttons & BUTTON_BITS[press]) > 0,
  )?.action ?? null;

/** The drag selects with a box. */
export const isSelectBinding = (scheme: NavigationPreset, button: number, modifiers: Modifiers): boolean =>
  mouseBindingAction(scheme, button, modifiers) === "select";

/**
 * True for orbit, pan and zoom. An unbound press gives false just as a selecting one does, so
 * false doesn't mean that the press selects.
 */
export function leftButtonNavigates(scheme: NavigationPreset, modifiers: Modifiers): boolean {
  const action = mouseBindingAction(scheme, LEFT_BUTTON, modifiers);
  return action !== null && action !== "select";
}

/** What a pen does while exactly one key is held. */
export function modifierDragAction({ shift, ctrl, alt }: Modifiers): NavigationAction | null {
  // Two or three keys together mean nothing, so "Shift+Alt" gives null and not the action of
  // either key.
  if ([shift, ctrl, alt].filter(Boolean).length !== 1) return null;
  // Just one key is held here, so what is neither Shift nor Ctrl must be Alt.
  return shift ? "orbit" : ctrl ? "pan" : "zoom";
}

/**
 * The user's setting flips the direction of the scheme and doesn't replace it: "backward" with the
 * setting on gives false, the same as "forward" with it off.
 */
export const isWheelZoomReversed = (
  { wheelZoomIn }: NavigationPreset,
  { reverseWheelZoom }: Pick<Preferences, "reverseWheelZoom">,
): boolean => (wheelZoomIn === "backward") !== reverseWheelZoom;

interface WheelTurn {
  readonly deltaX: number;
  /**
   * Positive when the wheel turns towards the user, which moves the camera away unless reversed.
   */
  readonly deltaY: number;
  /** 0 for pixels, 1 for lines, 2 for pages. */
  readonly deltaMode: number;
  readonly shiftKey: boolean;
  /** Browsers also set it for a pinch on a touchpad. */
  readonly ctrlKey: boolean;
}

/**
 * Indexed by `deltaMode`. Three lines count as 100 pixels, as much as one page; an unknown mode
 * counts as pixels.
 */
const PIXELS_PER_UNIT = [1, 100 / 3, 100];

/** By how much a turn of the wheel changes the camera's distance; 1 is no change. */
export function wheelZoomFactor(
  { deltaX, deltaY, deltaMode, shiftKey, ctrlKey }: WheelTurn,
  reversed: boolean,
): number {
  // Browsers turn the wheel sideways while Shift is held.
  const turn = deltaY === 0 && shiftKey ? deltaX : deltaY;
  // NaN would pass through the limits below and spoil the camera's distance for good.
  if (!Number.isFinite(turn)) return 1;
  const pixels = turn * (PIXELS_PER_UNIT[deltaMode] ?? 1);
  // A pinch reports small steps, so it gets a higher speed but a tighter limit. One event changes
  // the distance at most by a factor of about 1.65 with the wheel and 1.22 with a pinch.
  const [speed, limit] = ctrlKey ? [0.01, 0.2] : [0.0012, 0.5];
  const exponent = Math.max(-limit, Math.min(limit, pixels * speed));
  // The exponential makes equal turns there and back cancel out: exp(0.12) · exp(−0.12) = 1. A
  // pinch ignores the reversal, so spreading the fingers acts alike in all schemes.
  return Math.exp(reversed && !ctrlKey ? -exponent : exponent);
}

const ACTION_LABELS: Readonly<Record<BoundAction, string>> = {
  orbit: "Orbit",
  pan: "Pan",
  zoom: "Zoom",
  select: "Box select",
};
const BUTTON_LABELS = ["Left", "Middle", "Right"] as const;

export interface GestureDescription {
  readonly gesture: string;
  readonly action: string;
}

/** What the user can do, without the gestures that only repeat a simpler one. */
export function describeNavigationPreset(scheme: NavigationPreset): readonly GestureDescription[] {
  const { bindings, chords, wheelZoomIn } = scheme;
  // Works on the scheme's own bindings, so the gestures keep the order in which the scheme lists
  // them.
  const told = bindings.filter(({ button, shift, ctrl, alt, action }) => {
    // Box select with Shift or Ctrl is left out even where the button alone does something else.
    if (action === "select" && (shift || ctrl)) return false;
    // A gesture with modifiers is told only if the button alone does something different. In the
    // default scheme Ctrl + left orbits like plain left and is dropped, while Shift + left pans
    // and stays. An unbound plain button gives null, which differs from any action, so the gesture
    // stays.
    return !(shift || ctrl || alt) || mouseBindingAction(scheme, button, NO_MODIFIERS) !== action;
  });
  return [
    ...told.map(({ button, shift, ctrl, alt, action }) => {
      // Keys that aren't held leave `false` in the list, which the filter removes before joining.
      // The order is fixed, whatever order the binding was written in.
      const keys = [ctrl && "Ctrl", shift && "Shift", alt && "Alt", `${BUTTON_LABELS[button]} drag`];
      return { gesture: keys.filter(Boolean).join(" + "), action: ACTION_LABELS[action] };
    }),
    ...chords.map(({ held, press, action }) => ({
      gesture: `${BUTTON_LABELS[held]} held + ${BUTTON_LABELS[press]} drag`,
      action: ACTION_LABELS[action],
    })),
    { gesture: wheelZoomIn === "forward" ? "Wheel away from you" : "Wheel towards you", action: "Zoom in" },
  ];
}
