/** How a kind of tool starts, and what its state tells. The state is a plain record that every step replaces. */
export interface SketchToolKind<State> {
  /** What is selected is what the tool works on, if it works on geometry that is there. */
  start(selection: readonly string[]): State;
  /** In the middle of a gesture, typed digits and Enter belong to the tool. */
  hasPendingInput(tool: State): boolean;
}
