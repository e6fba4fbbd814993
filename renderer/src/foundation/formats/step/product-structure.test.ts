/*
 * Tests the reading of product structures on small STEP texts put together from record strings.
 * One test covers nesting, naming and cycles, the other the choice of a part's colour. Both
 * compare a compact outline of the tree instead of the nodes themselves.
 */
import { expect, it } from "vitest";

import { readStepProductStructure, type StepProductNode } from "./product-structure.ts";

/**
 * The header has a string that reads like the start of the data section, so a reader that mistakes
 * it for the real one shows up in each test.
 */
const file = (...records: readonly string[]): string =>
  `ISO-10303-21;\nHEADER;\nFILE_NAME('DATA;');\nENDSEC;\nDATA;\n${records.join(";\n")};\nENDSEC;\nEND-ISO-10303-21;`;

/** A product with its definition, whose number is 10 times the given one. */
const product = (id: number, name: string): readonly string[] => [
  `#${id}1=PRODUCT('id ${id}','${name}','',(#9))`,
  `#${id}2=PRODUCT_DEFINITION_FORMATION('','',#${id}1)`,
  `#${id}0=PRODUCT_DEFINITION('design','',#${id}2,#9)`,
];

/**
 * Takes the short numbers of products and adds the 0 of their definitions: usage(80, 2, 1) places
 * #10 in #20.
 */
const usage = (id: number, assembly: number, part: number, name = ""): string =>
  `#${id}=NEXT_ASSEMBLY_USAGE_OCCURRENCE('use ${id}','${name}','',#${assembly}0,#${part}0,$)`;

/** Such as "Table[leg 1: Leg, leg 2: Leg]". */
const outline = ({ name, color, children }: StepProductNode): string => {
  const parts = children.map(({ instanceName, node }) => `${instanceName}: ${outline(node)}`);
  return name + (color ?? "") + (parts.length > 0 ? `[${parts.join(", ")}]` : "");
};

const read = (text: string): readonly string[] => readStepProductStructure(text).roots.map(outline);

it("reads assemblies, and cuts those that hold themselves", () => {
  const text = file(
    ...product(1, "Leg"),
    ...product(2, "Table"),
    ...product(3, "Top"),
    ...product(4, ""),
    usage(80, 2, 1, "left"),
    usage(81, 2, 1),
    usage(82, 1, 3),
    usage(83, 3, 1),
  );
  // Usage 83 would put Leg back into Top, inside Leg, so it is cut. Table and the nameless product
  // are roots because nothing uses them; the latter shows its identifier, as does usage 81.
  expect(read(text)).toEqual(["Table[left: Leg[use 82: Top], use 81: Leg[use 82: Top]]", "id 4"]);
  const [table] = readStepProductStructure(text).roots;
  // Places count from 1: each product takes three records, so Table's definition is the 6th, and
  // usage 81 follows twelve product records and usage 80 as the 14th.
  expect([table?.pd, table?.pdIndex, table?.children[1]?.nauo, table?.children[1]?.nauoIndex]).toEqual([20, 6, 81, 14]);
});

/** A solid of three faces in a representation of its own, and colours for some of them. */
const styled = (...styles: readonly string[]): string =>
  file(
    ...product(1, "Part "),
    "#20=PRODUCT_DEFINITION_SHAPE('','',#10)",
    "#21=SHAPE_DEFINITION_REPRESENTATION(#20,#22)",
    "#22=SHAPE_REPRESENTATION('',(#9),#9)",
    "#23=SHAPE_REPRESENTATION_RELATIONSHIP('','',#22,#24)",
    "#24=ADVANCED_BREP_SHAPE_REPRESENTATION('',(#9,#25),#9)",
    "#25=MANIFOLD_SOLID_BREP('',#26)",
    "#26=CLOSED_SHELL('',(#31,#32,#33))",
    "#40=COLOUR_RGB('',1.,0.5,2.E-1)",
    "#41=DRAUGHTING_PRE_DEFINED_COLOUR('Blue')",
    ...[40, 41].map((colour) => `#5${colour}=FILL_AREA_STYLE_COLOUR('',#${colour})`),
    ...styles,
  );

// One body colour beats two faces, and a tie goes to the colour met first, here that of #61. In
// the last case #99 does not exist, either as an item or as a style.
it.each<[string, styles: readonly string[], colour: string]>([
  ["no style", [], ""],
  [
    "a body",
    ["#60=STYLED_ITEM('',(#540),#25)", "#61=STYLED_ITEM('',(#541),#31)", "#62=STYLED_ITEM('',(#541),#32)"],
    "#FF8033",
  ],
  [
    "most faces",
    ["#60=STYLED_ITEM('',(#540),#31)", "#61=STYLED_ITEM('',(#541),#32)", "#62=STYLED_ITEM('',(#541),#33)"],
    "#0000FF",
  ],
  ["as many faces", ["#61=STYLED_ITEM('',(#541),#32)", "#60=STYLED_ITEM('',(#540),#31)"], "#0000FF"],
  [
    "an overridden body",
    ["#60=OVER_RIDING_STYLED_ITEM('',(#540),#25,#9)", "#61=STYLED_ITEM('',(#541),#26)"],
    "#0000FF",
  ],
  ["something else", ["#60=STYLED_ITEM('',(#540),#99)", "#61=STYLED_ITEM('',(#99),#25)"], ""],
])("takes the colour of a part from %s", (_source, styles, colour) => {
  // The blank belongs to the product's name, so a part without a colour reads "Part " to the end.
  expect(read(styled(...styles))).toEqual([`Part ${colour}`]);
});
