/** The id of the node that an element of the page is a part of. */
export function nodeIdAround(element: Element | null): string | undefined {
  return element?.closest<HTMLElement>('.react-flow__node')?.dataset.id;
}
