import { createStore } from "#store/observable.ts";

export interface MotionCheckState {
  readonly barOpen: boolean;
}

export const motionCheckStore = createStore<MotionCheckState>(() => ({ barOpen: false }));
