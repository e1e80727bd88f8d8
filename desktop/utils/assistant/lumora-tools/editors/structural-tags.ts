/**
 * Measures how much HTML structure a rewrite has cost a page. countStructuralTags counts the
 * opening tags of the old and the new text, and warnOfFormatLoss compares the two results and
 * words a warning for the model.
 */
const STRUCTURAL_TAGS = 'h1 h2 h3 h4 h5 h6 ul ol li strong em a img code pre blockquote'.split(' ');
/**
 * After the name comes ">" or a blank, so that "<a href>" counts as a link and "<article>" does
 * not.
 */
const OPENING_TAG = new RegExp(`<(${STRUCTURAL_TAGS.join('|')})(?:\\s[^<>]*)?>`, 'gi');

type TagCounts = Record<string, number>;

/** How often a page uses headings, lists and emphasis. */
export function countStructuralTags(html: string): TagCounts {
  const found = Array.from(html.matchAll(OPENING_TAG), ([, name = '']) => name.toLowerCase());
  const counts = STRUCTURAL_TAGS.map(
    (name) => [name, found.filter((other) => other === name).length] as const,
  );
  // Tags that do not occur are left out, so a missing name means zero.
  return Object.fromEntries(counts.filter(([, count]) => count > 0));
}

/** Models tend to write a page anew as plain paragraphs. Undefined when its structure has been kept. */
export function warnOfFormatLoss(old: TagCounts, now: TagCounts): string | undefined {
  // A tag used once may vanish; one used twice or more may not.
  const dropped = Object.entries(old).filter(([name, count]) => count >= 2 && !now[name]);
  const [oldTotal, newTotal] = [old, now].map((counts) =>
    Object.values(counts).reduce((a, b) => a + b, 0),
  ) as [number, number];
  // With no tag dropped, a total below 4 is too small to judge. From 10 tags, 5 left pass and 4
  // bring the warning.
  if (dropped.length === 0 && (oldTotal < 4 || newTotal >= oldTotal / 2)) return undefined;
  const detail =
    dropped.length > 0
      ? `Dropped structural tags: ${dropped.map(([name, count]) => `${name} (${count} → 0)`).join(', ')}.`
      : `Structural tag count dropped from ${oldTotal} to ${newTotal} (>50% reduction).`;
  return `FORMAT-LOSS WARNING: ${detail} The page's existing HTML structure (headings, lists, emphasis) was not preserved in your newContent. If this was unintentional, re-read the page and rewrite with the prior tag structure intact. If intentional (e.g. user asked for plain prose), confirm with the user that the formatting loss is expected — they likely don't realize what they lost. Do NOT call update_notebook_page again with the same plain-text content; that compounds the damage.`;
}
