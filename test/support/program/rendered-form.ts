/** The controls of a rendered dialog, by the names that the user is told. */
import { screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";

export const press = (name: string) => userEvent.click(screen.getByRole("button", { name }));
export const list = (name: string) => screen.getByRole("combobox", { name });

export async function choose(name: string, option: string): Promise<void> {
  await userEvent.click(list(name));
  await userEvent.click(screen.getByRole("option", { name: option }));
}
