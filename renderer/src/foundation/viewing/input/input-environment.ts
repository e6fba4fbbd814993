/** What the browser tells of the device that the window runs on. */
export interface PointerFacts {
  readonly maxTouchPoints: number;
  readonly primaryPointer: "coarse" | "fine" | "none";
  readonly anyCoarse: boolean;
  readonly hover: boolean;
  /** A pen has been used on this device. */
  readonly penSeen: boolean;
}

/** How the user works with the window, and how large that makes what they aim at. */
export interface InputEnvironment {
  readonly touch: "none" | "secondary" | "primary";
  readonly pen: boolean;
  readonly minTargetPx: number;
  readonly pickRadiusPx: number;
}

const SIZES = {
  primary: { minTargetPx: 44, pickRadiusPx: 12 },
  secondary: { minTargetPx: 36, pickRadiusPx: 8 },
  none: { minTargetPx: 28, pickRadiusPx: 4 },
} as const;

export function classifyInputEnvironment(facts: PointerFacts): InputEnvironment {
  const touch = touchUse(facts);
  return { touch, pen: facts.penSeen, ...SIZES[touch] };
}

function touchUse({ maxTouchPoints, primaryPointer, anyCoarse, hover }: PointerFacts): InputEnvironment["touch"] {
  const hasTouch = maxTouchPoints > 0 || anyCoarse;
  if (primaryPointer === "coarse" || (hasTouch && !hover && primaryPointer !== "fine")) return "primary";
  return hasTouch ? "secondary" : "none";
}
