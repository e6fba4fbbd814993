/** Names a row of the Items panel. A body's id has a prefix of its own: "body:body:feature-extrude-1". */
export type ItemKey = `${"body" | "sketch" | "mesh" | "folder" | "datum" | "image"}:${string}`;

export const bodyItemKey = (bodyId: string): ItemKey => `body:${bodyId}`;
export const sketchItemKey = (featureId: string): ItemKey => `sketch:${featureId}`;
export const meshItemKey = (meshId: string): ItemKey => `mesh:${meshId}`;
export const folderItemKey = (folderId: string): ItemKey => `folder:${folderId}`;
/** A construction plane or axis. */
export const datumItemKey = (featureId: string): ItemKey => `datum:${featureId}`;
/** A reference image. */
export const imageItemKey = (featureId: string): ItemKey => `image:${featureId}`;

/** The text before the first colon, or all of it. */
export const itemKeyKind = (key: string): string => key.split(":", 1)[0] ?? key;
