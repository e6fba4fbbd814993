/** Large, and needed by few: it is fetched on first use. */
export const loadDxfDwgLibrary = () => import("@node-projects/acad-ts");
