/*
 * Describes the stored parameters of the two thread steps: a thread on a cylindrical face, and a
 * threaded part turned onto another thread. Families, fits and the default fit are read from the
 * model's tables, which stageThread uses too, so both follow a change there; the numbers written
 * in the descriptions are plain text and have to be edited by hand. The method thread.add builds
 * its arguments from the `thread` properties below, so a property added here also becomes an
 * argument of that call. The method thread.screwOn declares its own, since it takes body ids as
 * well as faces.
 */
import {
  defRef,
  described,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";
import { DEFAULT_THREAD_FIT, THREAD_FITS } from "#foundation/model/maker/print-fits.ts";
import { THREAD_FAMILIES } from "#foundation/model/maker/thread-sizes.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { between, booleanSchema, formulasFor, wholeBetween } from "./shared-params.ts";

/**
 * The required lists are those of a finished step and are stricter than the calls: thread.add asks
 * only for a face, and stageThread fills in family, size, length, fit and modelled. `diameter` and
 * `pitch` stay optional here even for a custom thread; sizeOf asks for them at the call.
 * `allowance` may be 0 to 1 inclusive and is accepted with any fit. For `advance`, one lead is one
 * turn: a two-start thread of pitch 1.25 has a lead of 2.5, so an advance of 5 turns the part
 * twice.
 */
export const THREAD_API_KINDS: Readonly<Record<string, ApiFeatureKindSpec>> = {
  screwOn: {
    label: "Screw On",
    summary:
      "A part with a modelled thread (a nut, a screw) screwed onto the modelled thread of another body: coaxial, turned so its teeth sit in the middle of the other thread's grooves (pitch, lead, hand and phase measured on both B-reps), `advance` mm engaged from the thread's open end; one lead of advance is one turn. Create with thread.screwOn.",
    params: objectSchema(
      {
        face: described(defRef("FaceInput"), "A cylindrical face of the moved part's thread (its crest)."),
        target: described(defRef("FaceInput"), "A cylindrical face of the thread it goes onto (its crest)."),
        advance: described(numberSchema, "Engaged length, mm (0: at the entry)."),
        ...formulasFor("advance"),
        flip: described(booleanSchema, "The part turned end for end."),
        otherEnd: described(booleanSchema, "Enter from the other end of a thread open at both ends."),
      },
      ["face", "target", "advance"],
    ),
  },
  thread: {
    label: "Thread",
    summary:
      "Printable thread on a cylindrical face (external on a boss, internal in a hole). Modelled: the cylinder is brought to the crest diameter and the helical groove of the basic profile, moved by the print allowance, is cut, with 45° entry chamfers; cosmetic: annotation only. Create with thread.add.",
    params: objectSchema(
      {
        face: defRef("FaceInput"),
        family: {
          enum: THREAD_FAMILIES.map(({ id }) => id),
          description:
            "metric (ISO 68-1/261), pipe (G, ISO 228-1), trapezoidal (Tr, ISO 2904), cap (DIN 168 GL, PCO 1881), custom (60° profile of `diameter` × `pitch`).",
        },
        size: described(
          nonEmptyStringSchema,
          'Designation: "M8", "M8x1" (fine), "G1/4", "Tr10x2", "GL45", "PCO-1881" (thread.sizes lists them).',
        ),
        diameter: described(positiveNumberSchema, "Custom family only: major diameter, mm."),
        pitch: described(positiveNumberSchema, "Custom family only: pitch, mm."),
        length: {
          oneOf: [
            variantSchema("full", {}, "The whole cylindrical face."),
            variantSchema("length", { length: positiveNumberSchema }, "From the start end."),
          ],
        },
        flip: described(booleanSchema, "Start at the other end (default: the free end, else the top)."),
        leftHanded: booleanSchema,
        starts: { ...wholeBetween(1, 4), default: 1 },
        fit: {
          enum: THREAD_FITS.map(({ id }) => id),
          default: DEFAULT_THREAD_FIT,
          description:
            "Radial print allowance: normal 0.15, tight 0.1, loose 0.25, resin 0.05 mm, iso (6H/6g), basic (0), custom (`allowance`). External threads shrink, internal ones grow by it.",
        },
        allowance: described(between(0, 1), 'Radial allowance for fit "custom", mm.'),
        chamfer: { type: "boolean", default: true, description: "45° entry chamfer at free ends." },
        modelled: { type: "boolean", default: true, description: "false: cosmetic (annotation only, no geometry)." },
        keepsFlatFaces: {
          type: "boolean",
          default: true,
          description: "A flat face beside the thread, such as the plate under a stud, stays one face.",
        },
      },
      ["face", "family", "size", "length", "fit", "modelled"],
    ),
  },
};
