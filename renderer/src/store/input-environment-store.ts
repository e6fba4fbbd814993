import { classifyInputEnvironment, type InputEnvironment } from "#foundation/viewing/input/input-environment.ts";
import { createStore } from "#store/observable.ts";

interface InputEnvironmentState {
  readonly environment: InputEnvironment;
  /** Large controls, for fingers. */
  readonly tablet: boolean;
  /** Numbers are typed on a keypad in the window. */
  readonly keypad: boolean;
}

/** A mouse, until the window knows better. */
const MOUSE = { maxTouchPoints: 0, primaryPointer: "fine", anyCoarse: false, hover: true, penSeen: false } as const;

export const inputEnvironmentStore = createStore<InputEnvironmentState>(() => ({
  environment: classifyInputEnvironment(MOUSE),
  tablet: false,
  keypad: false,
}));
