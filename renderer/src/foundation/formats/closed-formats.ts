/** A format that no open library reads, and what people can do instead. */
export interface ClosedFormat {
  /**
   * Follows "is a" in the message, so it has to read well there.
   */
  readonly label: string;
  /** In lower case, without the dot. */
  readonly extensions: readonly string[];
  // Both without a full stop.
  readonly why: string;
  /**
   * Shown as a sentence of its own after the reason, so it begins with a capital.
   */
  readonly workaround: string;
}

/**
 * The lookup takes the first entry that lists an extension. No extension stands in two entries
 * now, so their order has no effect; one that several programs share belongs in a single entry
 * with a joint label, as "prt" does for NX and Creo.
 */
export const closedFormats: readonly ClosedFormat[] = [
  {
    label: "Parasolid",
    extensions: ["x_t", "x_b", "xmt_txt", "xmt_bin"],
    why: "Parasolid is Siemens’ closed kernel format: only the licensed Parasolid kernel reads it (Open Cascade sells a reader as a paid add-on), and VovaroVAD uses no paid components",
    workaround: "Export the part as STEP (AP242 or AP214) from the program that made it, then import the STEP file",
  },
  {
    label: "Redov3E project",
    extensions: ["redov3e"],
    why: "Redov3E’s own project format is undocumented and closed (its models are Parasolid geometry)",
    workaround: "In Redov3E use Export › STEP, then import the STEP file",
  },
  {
    label: "SolidWorks",
    extensions: ["sldprt", "sldasm"],
    why: "SolidWorks parts and assemblies are a closed, undocumented format no open-source library reads",
    workaround:
      "In SolidWorks use File › Save As › STEP AP242 (*.step) — for an assembly too — then import the STEP file",
  },
  {
    label: "CATIA",
    extensions: ["catpart", "catproduct"],
    why: "CATIA V5 files are a closed, undocumented format no open-source library reads",
    workaround: "In CATIA use File › Save As › STEP, then import the STEP file",
  },
  {
    label: "NX or Creo",
    extensions: ["prt", "asm"],
    why: "NX and Creo part files are closed, undocumented formats no open-source library reads",
    workaround: "Export STEP from NX or Creo, then import the STEP file",
  },
  {
    label: "Solid Edge",
    extensions: ["par", "psm"],
    why: "Solid Edge files are a closed format (Parasolid inside) no open-source library reads",
    workaround: "In Solid Edge use Save As › STEP, then import the STEP file",
  },
  {
    label: "Inventor",
    extensions: ["ipt", "iam"],
    why: "Inventor files are a closed, undocumented format no open-source library reads",
    workaround: "In Inventor use Export › CAD Format › STEP, then import the STEP file",
  },
  {
    label: "JT",
    extensions: ["jt"],
    why: "JT (ISO 14306) B-rep data is Parasolid-based (XT B-rep); no open-source reader handles it, and Open Cascade’s is a paid add-on",
    workaround: "Export STEP from the source program, then import the STEP file",
  },
  {
    label: "Fusion",
    extensions: ["f3d", "f3z"],
    why: "Fusion archives are a closed format no open-source library reads",
    workaround: "In Fusion use File › Export › STEP, then import the STEP file",
  },
];

/** The closed format that the file's name tells. */
export function closedFormatFor(fileName: string): ClosedFormat | undefined {
  // Takes what follows the last dot, provided no slash or backslash comes after it:
  // "Gear.v2.SLDPRT" gives "sldprt", and "/parts.jt/gear" gives undefined. A name that ends in a
  // dot gives an empty text, which no entry lists. Lowering the case here is why the table must
  // hold lower case.
  const extension = /\.([^./\\]*)$/u.exec(fileName)?.[1]?.toLowerCase();
  return closedFormats.find(({ extensions }) => extension !== undefined && extensions.includes(extension));
}

/**
 * Adds the full stops itself, which is why `why` and `workaround` come without them; one in the
 * table would show up doubled.
 */
export const closedFormatMessage = (fileName: string, { label, why, workaround }: ClosedFormat): string =>
  `"${fileName}" is a ${label} file. ${why}. ${workaround}.`;
