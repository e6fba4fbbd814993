/** Each kind of step has an icon of its own. */
export type StepIcon =
  | "add"
  | "edit"
  | "delete"
  | "read"
  | "render"
  | "print"
  | "skill"
  | "api"
  | "undo"
  | "file"
  | "other";

/**
 * The words for one kind of step in both tenses. They carry no ellipsis or full stop, as the
 * ellipsis of a running step is added later: the tests expect "Calling checks.add…" and "Rendering
 * the front view…".
 */
export interface StepLabel {
  /**
   * Also used for a step that failed: the tests expect "Read the bodies" beside the error "No such
   * body". The words alone therefore don't say that the step succeeded.
   */
  readonly done: string;
  readonly running: string;
  readonly icon: StepIcon;
}

/**
 * The finished form comes first, then the running one. Both are plain strings, so the type check
 * can't notice when they are swapped.
 */
const label = (done: string, running: string, icon: StepIcon): StepLabel => ({ done, running, icon });

/** What calls of the agent API are in the words of people. */
const METHOD_LABELS: ReadonlyMap<string, StepLabel> = new Map([
  ["feature.create", label("Added a step", "Adding a step", "add")],
  ["feature.edit", label("Changed a step", "Changing a step", "edit")],
  ["feature.delete", label("Deleted a step", "Deleting a step", "delete")],
  ["feature.suppress", label("Suppressed a step", "Suppressing a step", "edit")],
  ["feature.rename", label("Renamed a step", "Renaming a step", "edit")],
  ["features.list", label("Read the History", "Reading the History", "read")],
  ["feature.get", label("Read a step", "Reading a step", "read")],
  ["bodies.list", label("Read the bodies", "Reading the bodies", "read")],
  ["body.get", label("Read a body", "Reading a body", "read")],
  ["faces.list", label("Listed faces", "Listing faces", "read")],
  ["edges.list", label("Listed edges", "Listing edges", "read")],
  ["sketches.list", label("Listed sketches", "Listing sketches", "read")],
  ["datums.list", label("Listed planes and axes", "Listing planes and axes", "read")],
  ["document.get", label("Read the project", "Reading the project", "read")],
  ["selection.get", label("Read the selection", "Reading the selection", "read")],
  ["parameters.list", label("Read the parameters", "Reading the parameters", "read")],
  ["parameter.create", label("Added a parameter", "Adding a parameter", "add")],
  ["parameter.edit", label("Changed a parameter", "Changing a parameter", "edit")],
  ["parameter.delete", label("Deleted a parameter", "Deleting a parameter", "delete")],
  ["print.analyze", label("Checked printability", "Checking printability", "print")],
  ["print.orientations", label("Ranked print orientations", "Ranking print orientations", "print")],
  ["print.orient", label("Oriented the part for printing", "Orienting the part", "print")],
  ["print.placeOnPlate", label("Placed the part on the plate", "Placing the part on the plate", "print")],
  ["view.render", label("Rendered a view", "Rendering a view", "render")],
  ["view.inspect", label("Looked at the part from several sides", "Looking at the part", "render")],
  ["skills.list", label("Looked up skills", "Looking up skills", "skill")],
  ["skills.read", label("Read a skill", "Reading a skill", "skill")],
  ["history.undo", label("Undid a step", "Undoing a step", "undo")],
  ["history.redo", label("Redid a step", "Redoing a step", "undo")],
  ["transaction.begin", label("Started a group of changes", "Starting a group of changes", "edit")],
  ["transaction.commit", label("Applied the group of changes", "Applying the group of changes", "edit")],
  ["transaction.cancel", label("Dropped the group of changes", "Dropping the group of changes", "edit")],
  ["project.save", label("Saved the project", "Saving the project", "file")],
  ["project.new", label("Started a new project", "Starting a new project", "file")],
  ["project.open", label("Opened a project", "Opening a project", "file")],
  ["api.describe", label("Read the API", "Reading the API", "api")],
  ["api.hello", label("Connected", "Connecting", "api")],
  ["select.query", label("Found faces, edges or bodies", "Looking for faces, edges or bodies", "read")],
  ["commands.adaptive", label("Looked up the suggested tools", "Looking up the suggested tools", "read")],
  ["lease.get", label("Checked who is writing", "Checking who is writing", "api")],
]);

/**
 * Covers whole families of methods that have no entry of their own above. The dot belongs to the
 * prefix: "sketch." takes in "sketch.offset" but not "sketches.list". The first match wins, and as
 * no prefix here begins with another, their order makes no difference. A narrower prefix would
 * have to stand before the wider one.
 */
const AREA_LABELS: readonly (readonly [prefix: string, label: StepLabel])[] = [
  ["sketch.", label("Edited a sketch", "Editing a sketch", "edit")],
  ["measure.", label("Measured", "Measuring", "read")],
  ["export.", label("Exported", "Exporting", "file")],
  ["import.", label("Imported", "Importing", "file")],
  ["image.", label("Changed a reference image", "Changing a reference image", "edit")],
];

/**
 * An exact name goes before its area, so a single method can get better words than the rest of its
 * family. "sketch.offset" has no entry, matches "sketch." and gives "Edited a sketch". Names that
 * match neither, such as "checks.add", give undefined, and the caller needs words of its own for
 * them. The map holds nothing but its entries, so "constructor" finds nothing either.
 */
export const methodLabel = (method: string): StepLabel | undefined =>
  METHOD_LABELS.get(method) ?? AREA_LABELS.find(([prefix]) => method.startsWith(prefix))?.[1];
