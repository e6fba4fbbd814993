/** What a list box or a row of buttons offers, in the order of the labels. */
export const optionsOf = (
  labels: Readonly<Record<string, string>>,
): readonly { readonly value: string; readonly label: string }[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));
