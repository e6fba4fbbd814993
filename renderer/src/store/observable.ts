import { createStore as createVanillaStore } from "zustand/vanilla";

/** Some fields of the state, or a function from the state to them; the state itself changes nothing. */
export type StatePatch<State> = Partial<State> | State | ((state: State) => Partial<State> | State);
export type SetState<State> = (patch: StatePatch<State>) => void;
export type GetState<State> = () => State;

/** A record that is replaced, never changed in place; listeners hear of each replacement with the record before it. */
export interface Store<State> {
  readonly getState: GetState<State>;
  readonly setState: SetState<State>;
  readonly subscribe: (listener: (state: State, previous: State) => void) => () => void;
}

export const createStore = <State>(create: (set: SetState<State>, get: GetState<State>) => State): Store<State> =>
  createVanillaStore<State>()((set, get) => create((patch) => set(patch), get));
