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

/** Ends all of these subscriptions. */
export const endingAll =
  (stops: readonly (() => void)[]): (() => void) =>
  () => {
    for (const stop of stops) stop();
  };

/** Calls back whenever what is read is another value after a change of the stores. */
export function subscribeToValue(
  stores: readonly { readonly subscribe: (listener: () => void) => () => void }[],
  read: () => unknown,
  onChange: () => void,
): () => void {
  let told = read();
  const look = (): void => {
    const former = told;
    told = read();
    if (told !== former) onChange();
  };
  return endingAll(stores.map((store) => store.subscribe(look)));
}
