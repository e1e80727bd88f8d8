/**
 * Words a count: "1 proposal", but "0 proposals" and "5 proposals".
 */
export function countProposals(count: number): string {
  return `${count} ${count === 1 ? 'proposal' : 'proposals'}`;
}
