/** A count with its noun for models, logs and notices, as in "1 story" and "2 stories". */
export function countOf(count: number, one: string, many = `${one}s`): string {
  return `${count} ${count === 1 ? one : many}`;
}
