interface Named {
  readonly id: string;
  readonly name: string;
}

/** An id always wins over a name. */
export const byIdOrName = <Element extends Named>(elements: readonly Element[], key: string): Element | undefined =>
  elements.find(({ id }) => id === key) ?? elements.find(({ name }) => name === key);

/** The name of the element with that id; of one that is gone, the id. */
export const nameById = (elements: readonly Named[], id: string): string =>
  elements.find((element) => element.id === id)?.name ?? id;
