/*
 * Describes nuts, screws and washers as one part kind. The part parameter decides which sizes and
 * choices are on offer, and how wide the part and its bore are. Only a screw has a length, with
 * its own choice, handle and field.
 */
import { fastenerBore, fastenerWidth } from "#foundation/model/maker/fastener-sizes.ts";
import { optionsOf } from "#interface/kit/choices/options-of.ts";

import {
  libraryPartOf,
  screwLengthOptions,
  sizeOptionsOf,
  USUAL_SCREW_LENGTH,
} from "../../part-library/library-parts.ts";
import { numberField, type PartChoice, type PartKind, type PartParams } from "../part-kind.ts";

const PARTS = optionsOf({
  nut: "Hex nut (ISO 4032)",
  screw: "Socket head screw (ISO 4762)",
  washer: "Washer (ISO 7089)",
});

const sizeChoice = ({ part }: PartParams): PartChoice => ({ key: "size", label: "Size", options: sizeOptionsOf(part) });

/**
 * A washer has no thread to choose.
 */
const threadChoices = ({ part }: PartParams): readonly PartChoice[] =>
  part === "washer"
    ? []
    : [
        {
          key: "thread",
          label: "Thread",
          usual: "cosmetic",
          options: optionsOf({ cosmetic: "Cosmetic", modelled: "Modelled", none: "Plain" }),
        },
      ];

/**
 * The present length goes along to the options if it is a number.
 */
const lengthChoice = ({ length }: PartParams): PartChoice => ({
  key: "length",
  label: "Length",
  options: screwLengthOptions(typeof length === "number" ? length : undefined),
  // Option values are text, and the check above accepts only numbers: "20" is stored as 20.
  choose: (value) => ({ length: Number(value) }),
});

export const fastenerPart: PartKind = {
  defaults: { part: "nut", size: "M3", thread: "cosmetic" },
  toolLabel: ({ size, part }) => `${String(size)} ${libraryPartOf(part).name}`,
  namePrefix: ({ part }) => libraryPartOf(part).stepName,
  onFace: "new",
  reachesBelow: ({ part }) => part === "screw",
  width: (_value, { part, size }) => fastenerWidth(part, size),
  bore: (_value, { part, size }) => fastenerBore(part, size),
  choices: (params) => [
    {
      key: "part",
      label: "Part",
      options: PARTS,
      // A change to a screw keeps a length set earlier, else takes the usual one; other parts
      // write no length.
      choose: (part) => ({ part, ...(part === "screw" && { length: params.length ?? USUAL_SCREW_LENGTH }) }),
    },
    sizeChoice(params),
    ...(params.part === "screw" ? [lengthChoice(params)] : []),
    ...threadChoices(params),
  ],
  // The chip sits halfway down the screw below the face, at -10 for a length of 20.
  handles: (value, { part }) =>
    part === "screw"
      ? [{ key: "length", label: "Screw length", prefix: "L", at: [6, 0, -value("length") / 2], min: 2, max: 300 }]
      : [],
  arcRadius: (_value, { part }) => (part === "screw" ? 8 : 10),
  fields: (params) => [
    sizeChoice(params),
    ...(params.part === "screw" ? [numberField("length", "Length")] : []),
    ...threadChoices(params),
  ],
};
