/*
 * Writes bodies as a 3MF package: a zip with the content types, the relationships and one model
 * part. Each body is first prepared by `printObject` and given its ids; then the model's text is
 * built in the order metadata, base materials, colour groups, objects, build items. The parts
 * refer to each other by these ids and by the position of a body in the list, so all loops have to
 * run over the bodies in the same order. Lengths are divided by the factor of the chosen unit on
 * their way out.
 */
import { writeZip } from "#foundation/basics/bytes/zip/write-zip.ts";
import { UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { Provenance } from "#foundation/model/provenance/provenance.ts";

import type { ExportBody } from "../mesh-files/export-request.ts";
import { PRODUCER } from "../producer.ts";
import { decimalText, TextWriter } from "../text-writer.ts";
import { escapeXml, XML_DECLARATION } from "../xml/xml-text.ts";

import { displayColour, printObject, type PrintObject } from "./print-object.ts";

export interface CreditedBody extends ExportBody {
  readonly provenance?: Provenance | undefined;
}

/**
 * The unit names of the 3MF core specification. The reader in this folder knows them all, so an
 * exported file can be imported again.
 */
const UNIT_NAMES: Readonly<Record<DisplayUnit, string>> = {
  mm: "millimeter",
  cm: "centimeter",
  m: "meter",
  in: "inch",
  ft: "foot",
};

/**
 * Serves both as the name of the zip entry and, behind a slash, as the relationship's target; the
 * two have to agree or the model can't be found.
 */
const MODEL_PATH = "3D/3dmodel.model";
const NAMESPACES = [
  'xmlns="http://schemas.microsoft.com/3dmanufacturing/core/2015/02"',
  'xmlns:m="http://schemas.microsoft.com/3dmanufacturing/material/2015/02"',
  'xmlns:orvk="urn:vovarovad:korvath:3mf"',
].join(" ");

const CONTENT_TYPES = `${XML_DECLARATION}
<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">
  <Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
  <Default Extension="model" ContentType="application/vnd.ms-package.3dmanufacturing-3dmodel+xml"/>
</Types>
`;

const RELATIONSHIPS = `${XML_DECLARATION}
<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">
  <Relationship Id="rel0" Target="/${MODEL_PATH}" Type="http://schemas.microsoft.com/3dmanufacturing/2013/01/3dmodel"/>
</Relationships>
`;

/** Simple readers take either kind of quote for the end of an attribute. */
const escaped = (text: string): string => escapeXml(text).replaceAll("'", "&apos;");

/** The id of the group with the bodies' own colours. */
const BASE_MATERIALS = 1;

interface Resource extends PrintObject {
  readonly body: CreditedBody;
  /**
   * Null for a body without colours of its own triangles; it then gets no colour group and is
   * shown in its base material.
   */
  readonly groupId: number | null;
  readonly objectId: number;
}

/** One closed object for each body, standing on its own origin, and a build item that puts it back in its place. */
export function write3mf(
  bodies: readonly CreditedBody[],
  { title, unit = "mm" }: { readonly title?: string; readonly unit?: DisplayUnit } = {},
): Uint8Array<ArrayBuffer> {
  if (bodies.length === 0) throw new Error("Nothing to export: no bodies selected");
  // Groups and objects draw their ids from one counter, as resource ids must be unique in a model.
  // With 1 taken by the base materials, a first body with triangle colours gets group 2 and object
  // 3, and a second one without gets object 4.
  let lastId = BASE_MATERIALS;
  const resources = bodies.map((body): Resource => {
    const object = printObject(body);
    return Object.assign(object, { body, groupId: object.colours.length > 0 ? ++lastId : null, objectId: ++lastId });
  });
  const factor = UNIT_FACTORS[unit];
  // The set keeps one credit where several bodies come from the same source.
  const credits = [...new Set(bodies.flatMap(creditOf))];

  const out = new TextWriter().lines(
    XML_DECLARATION,
    `<model unit="${UNIT_NAMES[unit]}" xml:lang="en-US" ${NAMESPACES}>`,
    ...metadata("  ", "", {
      Title: title ?? bodies.map(({ name }) => name).join(", "),
      Application: PRODUCER,
      LicenseTerms: credits.length > 0 ? `Contains remixed models: ${credits.join("; ")}` : undefined,
    }),
    "  <resources>",
    `    <basematerials id="${BASE_MATERIALS}">`,
  );
  // One base for each body, even if colours repeat: an object's `pindex` is the body's position in
  // this list.
  for (const { name, color } of bodies) {
    out.lines(`      <base name="${escaped(name)}" displaycolor="${displayColour(color)}"/>`);
  }
  out.lines("    </basematerials>");
  for (const { groupId, colours } of resources) {
    if (groupId === null) continue;
    const entries = colours.map((colour) => `      <m:color color="${colour}"/>`);
    out.lines(`    <m:colorgroup id="${groupId}">`, ...entries, "    </m:colorgroup>");
  }
  for (const [index, resource] of resources.entries()) writeObject(out, resource, index, factor);
  out.lines("  </resources>", "  <build>");
  // Puts back what `writeObject` takes off. With a factor of 1 and a foot at x = 20, a corner at x
  // = 25 is written as 5 and the item shifts it by 20. The first nine numbers are the identity, so
  // nothing is turned or scaled.
  for (const { objectId, foot } of resources) {
    const shift = foot.map((value) => decimalText(value / factor)).join(" ");
    out.lines(`    <item objectid="${objectId}" transform="1 0 0 0 1 0 0 0 1 ${shift}"/>`);
  }
  out.lines("  </build>", "</model>");

  return writeZip([
    { path: "[Content_Types].xml", data: new TextEncoder().encode(CONTENT_TYPES) },
    { path: "_rels/.rels", data: new TextEncoder().encode(RELATIONSHIPS) },
    { path: MODEL_PATH, data: out.bytes() },
  ]);
}

function creditOf({ name, provenance }: CreditedBody): readonly string[] {
  if (!provenance) return [];
  const { title, author, spdx, license, sourceUrl } = provenance;
  const licence = spdx ?? license;
  const pieces = [title ? `"${title}"` : name, author && `by ${author}`, licence && `(${licence})`, sourceUrl];
  return [pieces.filter(Boolean).join(" ")];
}

/**
 * Leaves out entries whose value is undefined or empty. Values are escaped here, so callers pass
 * them raw; names and `attributes` go in as they are and must already be valid XML.
 */
const metadata = (indent: string, attributes: string, values: Readonly<Record<string, string | undefined>>): string[] =>
  Object.entries(values).flatMap(([name, value]) =>
    value ? [`${indent}<metadata name="${name}"${attributes}>${escaped(value)}</metadata>`] : [],
  );

function writeObject(out: TextWriter, resource: Resource, index: number, factor: number): void {
  const { body, objectId, groupId, positions, indices, foot, triangleColours } = resource;
  const { provenance } = body;
  const names = `name="${escaped(body.name)}" partnumber="${escaped(body.id)}"`;
  out.lines(
    `    <object id="${objectId}" type="model" ${names} pid="${BASE_MATERIALS}" pindex="${index}">`,
    "      <metadatagroup>",
    ...metadata("        ", ' preserve="1"', {
      "orvk:bodyId": body.id,
      "orvk:sourceTitle": provenance?.title,
      "orvk:sourceAuthor": provenance?.author,
      "orvk:sourceUrl": provenance?.sourceUrl,
      "orvk:sourceLicense": provenance?.license ?? provenance?.spdx,
    }),
    "      </metadatagroup>",
    "      <mesh>",
    "        <vertices>",
  );
  for (let at = 0; at < positions.length; at += 3) {
    out.text('          <vertex x="').decimal(((positions[at] ?? 0) - foot[0]) / factor);
    out.text('" y="').decimal(((positions[at + 1] ?? 0) - foot[1]) / factor);
    out.text('" z="').decimal(((positions[at + 2] ?? 0) - foot[2]) / factor);
    out.text('"/>\n');
  }
  out.lines("        </vertices>", "        <triangles>");
  for (let at = 0; at < indices.length; at += 3) {
    out.text('          <triangle v1="').integer(indices[at] ?? 0);
    out.text('" v2="').integer(indices[at + 1] ?? 0);
    out.text('" v3="').integer(indices[at + 2] ?? 0);
    // One entry for each triangle, hence the division by three. A missing or negative entry writes
    // no `pid`, and the triangle takes the object's `pid` and `pindex`; otherwise `p1` is the
    // position in the body's colour group.
    const colour = triangleColours[at / 3] ?? -1;
    if (groupId !== null && colour >= 0) out.text('" pid="').integer(groupId).text('" p1="').integer(colour);
    out.text('"/>\n');
  }
  out.lines("        </triangles>", "      </mesh>", "    </object>");
}
