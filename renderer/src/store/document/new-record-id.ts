/** A random id that none of the records has. */
export function newRecordId(prefix: string, digits: number, records: readonly { readonly id: string }[]): string {
  const random = Array.from({ length: digits }, () => Math.floor(Math.random() * 36).toString(36));
  const id = `${prefix}-${random.join("")}`;
  return records.some((record) => record.id === id) ? newRecordId(prefix, digits, records) : id;
}
