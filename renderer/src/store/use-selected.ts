import { useStore } from "zustand";

import type { Store } from "#store/observable.ts";

/** Renders a component again when what it selects is another value; a selector must not build new lists or records. */
export const useSelected = <State, Selected>(store: Store<State>, select: (state: State) => Selected): Selected =>
  useStore({ ...store, getInitialState: store.getState }, select);
