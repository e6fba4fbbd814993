/** What the assistant may do, and what not. */
export const SCOPE_LINES: readonly string[] = [
  "Works only on the open project, through the app’s modeling tools.",
  "No access to your files or a command shell.",
  "Network: only your agent CLI’s own connection to its provider.",
  "Asks you before deleting your steps, undoing your changes or replacing the project.",
];
