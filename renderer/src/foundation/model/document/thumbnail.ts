/** Keeps the thumbnail inside the head of a project file, which is all that the list of recent files reads. */
export const THUMBNAIL_MAX_CHARS = 400_000;

const PNG_ADDRESS = /^data:image\/png;base64,[A-Za-z0-9+/]+={0,2}$/;

/** Whether a value is a picture that a project file may carry. */
export const isThumbnail = (value: unknown): value is string =>
  typeof value === "string" && value.length <= THUMBNAIL_MAX_CHARS && PNG_ADDRESS.test(value);
