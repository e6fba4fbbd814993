/** What robot descriptions say of where they come from. */
export const exportHeader = (projectName: string): string =>
  `Exported from VovaroVAD Korvath (${projectName || "Untitled"}); units m, kg, rad`;
