/*
 * Offers the maker materials as a choice; the id is what gets stored.
 */
import { MAKER_MATERIALS } from "#foundation/model/maker/materials.ts";

import type { PartChoice } from "../part-kind.ts";

export const MATERIAL_CHOICE: PartChoice = {
  key: "material",
  label: "Material",
  options: MAKER_MATERIALS.map(({ id, label }) => ({ value: id, label })),
};
