import bracket from "./bracket.png";
import cableClip from "./cable-clip.png";
import enclosure from "./enclosure.png";

/** Addresses by the id of the template. */
export const templateThumbnails: Readonly<Record<string, string>> = { enclosure, bracket, cableClip };
