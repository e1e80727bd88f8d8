/**
 * "Plan: Q3 roadmap (draft)" → "plan_q3_roadmap_draft". Letters of all scripts stay: older exports tell their chats apart
 * by nothing else.
 */
export function createTitleSlug(title: string): string {
  return title
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '_')
    .replace(/^_|_$/g, '');
}
