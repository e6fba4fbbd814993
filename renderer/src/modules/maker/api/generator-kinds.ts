/*
 * Describes to API callers the parameters of six generators, with their ranges, defaults and
 * explanations. Each entry wraps its parameters in `generatorSchema`, or in `placedSchema` for the
 * pin hinge, and uses `formulasFor` to name the sizes it singles out for formulas. The table is
 * plain data that other modules look up by kind; geometry is built elsewhere. Limits are written
 * per parameter, such as 6 to 400 whole teeth for a gear, so a rule that ties two parameters
 * together does not show in them.
 */
import { described, positiveNumberSchema as positive } from "#foundation/basics/json-schema/schema-pieces.ts";
import { KNOB_STYLES } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { MAKER_MATERIAL_IDS } from "#foundation/model/maker/materials.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import {
  between,
  booleanSchema,
  formulasFor,
  generatorSchema,
  placedSchema,
  sizeSchema,
  wholeBetween,
} from "./shared-params.ts";

/**
 * One schema object shared by `livingHinge` and `snapFit`, so both offer the same materials and a
 * change here reaches both.
 */
const material = { enum: MAKER_MATERIAL_IDS };

/**
 * The keys have to match the generator kinds: `refuseUnknownParams` looks an entry up by kind and
 * takes the property names of its schema as the allowed parameters, so a kind without an entry
 * would have every parameter refused. A new parameter must be declared here before generator.add
 * lets it through. The `default` values only inform the caller: `buildGeneratorFeature` starts
 * from the defaults in `PART_KINDS`, so changing the 20 of `pressureAngle` here alone does not
 * change the gear that is made.
 */
export const GENERATOR_API_KINDS: Readonly<Record<string, ApiFeatureKindSpec>> = {
  gear: {
    label: "Gear",
    summary:
      "Involute spur gear (ISO 53 rack, module, teeth, pressure angle, profile shift, printed backlash), extruded `faceWidth` on its plane, optional bore and hub. Create with generator.add; gear.pair for centre distance, contact ratio and backlash.",
    params: generatorSchema(
      {
        module: positive,
        teeth: wholeBetween(6, 400),
        pressureAngle: { ...between(10, 35), default: 20 },
        profileShift: between(-1, 1.5),
        faceWidth: positive,
        backlash: {
          ...described(sizeSchema, "Circular backlash per gear for printing (tooth thinning), mm."),
          default: 0.1,
        },
        bore: described(sizeSchema, "Bore diameter (0: none)."),
      },
      { hubDiameter: sizeSchema, hubLength: sizeSchema, ...formulasFor("module", "faceWidth", "bore") },
    ),
  },
  knob: {
    label: "Knob",
    summary: "Knob with a grip pattern (fluted, knurled, lobed), top chamfer and a bottom bore (optional D-flat).",
    params: generatorSchema(
      {
        style: { enum: KNOB_STYLES },
        diameter: positive,
        height: positive,
        count: wholeBetween(3, 120),
        depth: positive,
        bore: sizeSchema,
        boreDepth: sizeSchema,
      },
      {
        boreFlat: described(sizeSchema, "D-flat: distance of the flat from the axis (0: round)."),
        chamfer: sizeSchema,
        ...formulasFor("diameter", "height", "bore"),
      },
    ),
  },
  pinHinge: {
    label: "Hinge",
    summary:
      "Print-in-place pin hinge: two bodies (leaf A with the captive pin, leaf B), knuckles alternating along local Y, radial and axial `clearance` between the moving parts; prints flat on its plane.",
    params: placedSchema(
      {
        length: positive,
        leafWidth: positive,
        leafThickness: positive,
        knuckleDiameter: positive,
        pinDiameter: positive,
        knuckles: described(wholeBetween(3, 15), "Odd; A B A … (leaf A carries the pin)."),
        clearance: between(0.1, 1),
      },
      formulasFor("length", "leafWidth", "clearance"),
    ),
  },
  livingHinge: {
    label: "Living Hinge",
    summary:
      "Two plates joined by a thin strip (living hinge, 45° shoulders) for PP/PETG/nylon/TPU; maker.diagnostics reports the fold strain.",
    params: generatorSchema(
      {
        plateLength: positive,
        width: positive,
        plateThickness: positive,
        hingeThickness: positive,
        hingeLength: positive,
        material,
      },
      formulasFor("width", "hingeThickness", "hingeLength"),
    ),
  },
  snapFit: {
    label: "Snap-Fit",
    summary:
      "Cantilever snap-fit arm standing on its plane with a hook (lead-in and retention angles); maker.diagnostics reports root strain against the material (ε = 1.5·h·y/l²) and the forces.",
    params: generatorSchema(
      {
        length: positive,
        thickness: positive,
        width: positive,
        undercut: positive,
        insertionAngle: between(10, 60),
        retentionAngle: between(30, 90),
        material,
      },
      formulasFor("length", "thickness", "width", "undercut"),
    ),
  },
  grommet: {
    label: "Grommet",
    summary:
      "Cable grommet / strain relief for a panel hole: flange on the plane, neck through the panel, snap lip below, optional tapered tail and slit.",
    params: generatorSchema(
      {
        cableDiameter: positive,
        holeDiameter: positive,
        panelThickness: positive,
        flangeDiameter: positive,
        flangeThickness: positive,
        reliefLength: sizeSchema,
        clearance: between(0, 1),
        slit: booleanSchema,
      },
      formulasFor("cableDiameter", "holeDiameter", "panelThickness"),
    ),
  },
};
