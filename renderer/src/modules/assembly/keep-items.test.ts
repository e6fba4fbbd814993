/*
 * Checks that an edit that throws loses the folder it made, while the folder of an earlier edit
 * that succeeded stays.
 */
import { expect, it } from "vitest";

import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { itemsStore } from "#store/items-store.ts";

import { keepingItems } from "./keep-items.ts";

it("takes back the folders of a refused edit, and of no other", () => {
  const kept = keepingItems(() => itemsStore.getState().createFolder({ name: "Lid", keys: ["body:lid"] }));
  const refused = (): never => {
    // Moves the body out of the kept folder before failing, so its former parent must come back
    // too.
    itemsStore.getState().createFolder({ name: "Pin", keys: ["body:lid"], parentId: kept });
    return refuseEdit("No axis");
  };
  expect(() => keepingItems(refused)).toThrow("No axis");
  expect(itemsStore.getState()).toMatchObject({ folders: [{ id: kept }], parent: { "body:lid": kept } });
});
