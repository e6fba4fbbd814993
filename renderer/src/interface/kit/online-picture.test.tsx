/*
 * Checks that `OnlinePicture` shows its fallback once its image fails to load, and an image again
 * when `src` changes, since it remembers the failure by address.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import { OnlinePicture } from "./online-picture.tsx";

afterEach(cleanup);

const picture = (name: string) => <OnlinePicture src={`https://pictures.example/${name}`} alt="" fallback="None" />;

it("gives way where a picture can't be had, until there is another one", () => {
  const { rerender } = render(picture("gone.png"));
  fireEvent.error(screen.getByRole("presentation"));
  expect(screen.queryByRole("presentation")).toBeNull();
  screen.getByText("None");
  rerender(picture("other.png"));
  screen.getByRole("presentation");
});
