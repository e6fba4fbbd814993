/** The package with the CAD library. */
const KERNEL_BUILD = "replicad-opencascadejs 1.1.0";

/** Why this program neither reads nor writes IGES files. */
export const igesUnavailableMessage = `IGES is not in this build: the CAD kernel (${KERNEL_BUILD}) has no IGES reader or writer. It needs the VovaroVAD OCCT build (VOVAROVAD_OCCT=vovarovad).`;
