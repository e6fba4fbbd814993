/** A project file's text and where it came from; without a path Save asks for one. */
export interface ProjectFileText {
  readonly path: string | null;
  readonly text: string;
}

export interface ProjectTextOptions {
  /** With the picture that the project's file had, which is long: for texts that become files. */
  readonly withPicture?: boolean;
}

/** What agents and dropped files may do with the project file. */
export interface ProjectFileActions {
  hasUnsavedChanges(): boolean;
  /** Opens the text as a project without a path; rejects with the reason when it can't be opened. */
  open(text: string): Promise<void>;
  newProject(name: string): void;
  /** The project as it would be saved, under another name when one is given. */
  text(projectName?: string, options?: ProjectTextOptions): Promise<string>;
  /** Asks about unsaved changes first; the loader answers null when there is nothing to open after all. */
  requestOpen(load: () => Promise<ProjectFileText | null>): void;
}

let actions: ProjectFileActions | null = null;

export function setProjectFileActions(projectFileActions: ProjectFileActions): void {
  actions = projectFileActions;
}

/** Null until the interface is there. */
export const getProjectFileActions = (): ProjectFileActions | null => actions;
