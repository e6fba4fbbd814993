/*
 * Holds the changes to the environment of the 3D view, and the switch that says whether a click is
 * awaited to set the focus.
 */
import { createStore } from "#store/observable.ts";
import { environmentStore } from "#view/scene/surroundings/environment-store.ts";
import type { DepthOfField, Environment } from "#view/scene/surroundings/environment.ts";

/** While it is on, the next click in the view sets the point in focus. */
export const focusPickStore = createStore(() => ({ isOn: false }));

export const setFocusPick = (isOn: boolean): void => focusPickStore.setState({ isOn });

export const setEnvironment = (change: Partial<Environment>): void => environmentStore.setState(change);

/**
 * `dof` is a nested record, so its other fields are copied in by hand; passing the change alone
 * would drop them.
 */
export const setDepthOfField = (change: Partial<DepthOfField>): void =>
  environmentStore.setState(({ dof }) => ({ dof: { ...dof, ...change } }));

export function replaceEnvironment(environment: Environment): void {
  environmentStore.setState(environment);
  // A pick begun under the former environment must not set a focus point in the new one.
  setFocusPick(false);
}
