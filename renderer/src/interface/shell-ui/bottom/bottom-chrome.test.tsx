/*
 * Renders the bottom chrome with a history panel registered, and checks that its button gets an
 * error mark once the evaluation in the document store holds an error.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { registerPanel } from "#interface/ui-modules/panels.ts";
import { documentStore } from "#store/document/document-store.ts";

import { useChrome } from "../frame/use-chrome.ts";
import { uiStore } from "../ui-store.ts";

import { BottomChrome } from "./bottom-chrome.tsx";

/**
 * useChrome is a hook, so it has to be called inside a component.
 */
const Bottom = () => <BottomChrome chrome={useChrome()} layout="row" />;

afterEach(cleanup);

it("marks the button of the History while a step fails", () => {
  registerPanel({ id: "history", slot: "rightStack", order: 1, component: () => null });
  uiStore.getState().setHomeOpen(false);
  render(<Bottom />);
  const history = screen.getByRole("button", { name: /history/iu });
  expect(history.querySelector("[data-state-tone]")).toBeNull();
  // Inside act, React applies the store's change before the next line reads the page.
  act(() => documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, errors: { hole: "Outside the face" } } }));
  expect(history.querySelector("[data-state-tone=error]")).not.toBeNull();
});
