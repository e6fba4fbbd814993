/*
 * Feeds the reader small packages built in memory and checks what comes out: placement, units,
 * facing, colours, provenance and the message for each kind of broken input. They all go in under
 * one file name, which is why Kit appears as a folder where a build gives several objects, and in
 * the name of an object that has none.
 */
import { expect, it } from "vitest";

import { boxMarkup, modelMarkup, package3mf, utf8 } from "#test/support/files/sample-meshes.ts";

import { read3mf } from "./read-3mf.ts";

const read = (bytes: Uint8Array) => read3mf(bytes, "Kit.3MF", () => {});
const BOX = `<object id="1">${boxMarkup(1)}</object>`;
const ITEM = '<item objectid="1"/>';

it("places components of other parts, turned and then shifted, in millimetres", async () => {
  // Turns x to y, and y to minus x at double length, so the unit box spans -2 to 0 in x. In
  // centimetres that is -20 to 0, and the first item's shift of 10 moves it to 80 to 100.
  const wheel = '<component p:path="/3D/wheel.model" objectid="1" transform="0 1 0 -2 0 0 0 0 1 0 0 0"/>';
  // The id would clash with a built-in member if objects were kept in a plain record. The name
  // mixes single quotes, spaces around the equals sign and a bare angle bracket; its last
  // reference is beyond the Unicode range and stays as written.
  const car = `<object id="__proto__" name = 'A &amp; B > &#xE4;&#x110000;'><components>${wheel}</components></object>`;
  // The item in the comment must be ignored: the main part has no object 1, so reading it would
  // fail.
  const build = `<!-- ${ITEM} --><item objectid="__proto__" transform="1 0 0 0 1 0 0 0 1 10 0 0"/><item objectid="__proto__"/>`;
  // The relationship leads to a main part with an unusual name. The wheel's part has a build item
  // too, which must add nothing.
  const file = await read(
    package3mf("", {
      "_rels/.rels":
        '<Relationship Target="/main.model" Type="http://schemas.microsoft.com/3dmanufacturing/2013/01/3dmodel"/>',
      "main.model": modelMarkup(car, build, 'unit="centimeter">'),
      "3D/wheel.model": modelMarkup(BOX, ITEM),
    }),
  );
  expect(file).toMatchObject({
    objects: [
      { name: "A & B > ä&#x110000;", folder: ["Kit"], mesh: { min: [80, 0, 0], max: [100, 10, 10] } },
      { name: "A & B > ä&#x110000; (2)", folder: ["Kit"], mesh: { min: [-20, 0, 0], triangleCount: 12 } },
    ],
    declaredUnit: "centimeter",
    warnings: ["Converted from centimeter to millimetres (×10), as the file declares"],
  });
});

it("keeps a mirrored copy facing outwards", async () => {
  const { objects } = await read(
    package3mf(modelMarkup(BOX, '<item objectid="1" transform="-1 0 0 0 1 0 0 0 1 0 0 0"/>')),
  );
  expect(objects).toMatchObject([{ name: "Kit 1", folder: [] }]);
  // The last z of the normals would be -1 if mirroring had turned the box inside out.
  expect(objects[0]?.mesh.normals.at(-1)).toBe(1);
});

it("gives an object its commonest colour", async () => {
  const colours = `<basematerials id="5"><base displaycolor="#000"/><base displaycolor=" #ff8000cc"/></basematerials>
    <m:colorgroup id="6"><m:color color="#000000"/><m:color color="#0af"/></m:colorgroup>`;
  // Seven of the lid's twelve triangles are blue. The other five fall back to the object's group
  // at index 0, which is black, so blue wins and the warning about several colours appears.
  const blue = Array.from({ length: 7 }, () => 'pid="6" p1="1"');
  const objects = `<object id="1" pid="5" pindex="1">${boxMarkup(1)}</object>
    <object id="2" name="Lid" pid="5">${boxMarkup(1, blue)}</object><object id="3"/>`;
  const file = await read(
    package3mf(modelMarkup(colours + objects, `${ITEM}<item objectid="2"/><item objectid="3"/>`)),
  );
  expect(file.objects.map(({ color }) => color)).toEqual(["#FF8000", "#00AAFF"]);
  expect(file.warnings).toEqual([
    '"Lid" has several colours; the most common one is used',
    "Object 3 has no triangles and was skipped",
  ]);
});

// An origin that is no web address counts for nothing beside a title. In the second case the blank
// designer gives way to the author, the entity inside CDATA stays as written while the one outside
// is decoded, and the FTP address isn't kept.
it.each([
  [{ Title: "Cube", Origin: "original" }, undefined],
  [
    { title: "<![CDATA[A &amp; <b>]]> &amp; C", Designer: " ", Author: "Ada", Copyright: "CC BY 4.0", URL: "ftp://a" },
    { origin: "file", title: "A &amp; <b> & C", author: "Ada", license: "CC BY 4.0", spdx: "CC-BY-4.0" },
  ],
])("reads where %o comes from", async (metadata, provenance) => {
  const head = Object.entries(metadata).map(([name, text]) => `<metadata name="${name}">${text}</metadata>`);
  // Metadata of an object, which must not make Nobody the author of the file.
  const ofObject = '<object id="9"><metadata name="Designer">Nobody</metadata></object>';
  const file = await read(package3mf(modelMarkup(BOX + ofObject, ITEM, `>${head.join("")}`)));
  expect(file.provenance).toEqual(provenance);
});

/** Each level holds ten copies of the one below. */
const multiplying = (levels: number, first: string): Uint8Array => {
  // Object 1 is the given one and object n + 2 holds ten of object n + 1. Fourteen levels stay
  // within the nesting limit but ask for 10^14 copies, so only the counts can stop them. At 12
  // triangles a box, the triangle limit is reached after about 417,000 boxes, before the one for
  // objects.
  const copies = Array.from({ length: levels }, (_, n) => {
    return `<object id="${n + 2}">${`<component objectid="${n + 1}"/>`.repeat(10)}</object>`;
  });
  return package3mf(modelMarkup(first + copies.join(""), `<item objectid="${levels + 1}"/>`));
};

it.each([
  ["This is not a readable 3MF package (Not a ZIP package)", utf8("solid")],
  ['Unknown 3MF unit "toString"', package3mf(modelMarkup(BOX, ITEM, 'unit="toString">'))],
  ["Unterminated tag", package3mf('<model unit="inch>')],
  ["The 3MF package has no printable objects", package3mf(modelMarkup(BOX, ""))],
  ["The 3MF build references a missing object 1", package3mf(modelMarkup("", ITEM))],
  ['references a missing part "/b"', package3mf(modelMarkup(BOX, '<item objectid="1" p:path="/b"/>'))],
  ['Invalid 3MF transform "1 2"', package3mf(modelMarkup(BOX, '<item objectid="1" transform="1 2"/>'))],
  ["Object 1 has a triangle with an invalid vertex index", package3mf(modelMarkup(BOX.replace('"35"', '"36"'), ITEM))],
  ["nested too deeply", package3mf(modelMarkup('<object id="1"><component objectid="1"/></object>', ITEM))],
  ["places more than 1,000,000 objects", multiplying(14, '<object id="1"/>')],
  ["places more than 5,000,000 triangles", multiplying(14, BOX)],
])("says: %s", { timeout: 60_000 }, async (message, bytes) => {
  // A string passed to toThrow need only occur within the message, so some cases give just a part
  // of it.
  await expect(read(bytes)).rejects.toThrow(message);
});
