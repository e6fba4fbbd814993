/** Whether the dialog has a field whose text can't be taken: acting on its last value would do what nobody sees. */
export function focusRefusedField(dialog: Element | null | undefined): boolean {
  const refused = dialog?.querySelector<HTMLElement>("[aria-invalid=true]");
  refused?.focus();
  return refused !== null && refused !== undefined;
}
