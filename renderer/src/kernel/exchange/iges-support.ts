/** The package with the CAD library. */
const KERNEL_BUILD = "replicad-opencascadejs 1.1.0";

export const IGES_UNAVAILABLE_REASON = `IGES is not in this build: the CAD kernel (${KERNEL_BUILD}) has no IGES reader or writer.`;

/** Why this program neither reads nor writes IGES files, for agents. */
export const igesUnavailableMessage = `${IGES_UNAVAILABLE_REASON} It needs the VovaroVAD OCCT build (VOVAROVAD_OCCT=vovarovad).`;

/** The same for people, with what they can do instead. */
export const IGES_UNAVAILABLE_HINT = `${IGES_UNAVAILABLE_REASON} It needs the VovaroVAD OCCT build. Export the part as STEP from the source system instead.`;
