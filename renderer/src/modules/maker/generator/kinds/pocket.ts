/*
 * Describes pockets for inserts, magnets, nuts and screws. The pocket type decides the sizes, the
 * width and the names. There are no handles for sizes, so beyond the choices only the rotation can
 * be set in the view.
 */
import { pocketWidth } from "#foundation/model/maker/fastener-sizes.ts";
import { POCKET_FITS } from "#foundation/model/maker/print-fits.ts";
import { optionsOf } from "#interface/kit/choices/options-of.ts";

import { libraryPartOf, sizeOptionsOf } from "../../part-library/library-parts.ts";
import { numberField, type PartChoice, type PartKind, type PartParams } from "../part-kind.ts";

const TYPE: PartChoice = {
  key: "pocketType",
  label: "Pocket",
  options: optionsOf({
    heatSetInsert: "Heat-set insert",
    magnet: "Magnet",
    nutTrap: "Nut trap",
    screwClearance: "Screw (counterbore)",
  }),
  // Each type has its own list of sizes, so a new type starts at its usual size instead of keeping
  // one that it may lack.
  choose: (pocketType) => ({ pocketType, size: libraryPartOf(pocketType).usualSize }),
};

const sizeAndFit = ({ pocketType }: PartParams): readonly PartChoice[] => [
  { key: "size", label: "Size", options: sizeOptionsOf(pocketType) },
  {
    key: "fit",
    label: "Fit",
    options: POCKET_FITS.map(({ id, label, allowance }) => ({ value: id, label: `${label} (+${allowance})` })),
  },
];

/** Without it the pocket has its standard depth. */
const depthField = (key: string, label: string) => ({ ...numberField(key, label), isOptional: true });

export const pocketPart: PartKind = {
  defaults: { pocketType: "heatSetInsert", size: "M3", fit: "snug" },
  toolLabel: ({ size, pocketType }) => `${String(size)} ${libraryPartOf(pocketType).name}`,
  namePrefix: ({ pocketType }) => libraryPartOf(pocketType).stepName,
  width: (_value, { pocketType, size }) => pocketWidth(pocketType, size),
  choices: (params) => [TYPE, ...sizeAndFit(params)],
  arcRadius: () => 8,
  // The type isn't among the fields, so the card shows size and fit for the type that was placed.
  // Only nut traps and screw pockets have a hole depth as well.
  fields: (params) => [
    ...sizeAndFit(params),
    depthField("depth", "Depth"),
    ...(params.pocketType === "nutTrap" || params.pocketType === "screwClearance"
      ? [depthField("screwLength", "Hole depth")]
      : []),
  ],
};
