import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { textOf } from '#shared/values/unknown-values.js';

/** Without an `after`, the text stays as it is. */
type Rewrite = { before: unknown; after: unknown };

/**
 * For texts of the user that have no earlier versions. Null where nothing goes but single words, which can be typed again and
 * are mostly settings.
 */
export function askToRewrite(subject: string, rewrites: Rewrite[]): ConsentQuestion | null {
  const lost = rewrites.flatMap(({ before, after }) => {
    const [old, next] = [textOf(before).trim(), textOf(after).trim()];
    const isKept = after === undefined || after === null || next.includes(old) || !/\s/.test(old);
    return isKept ? [] : [`“${old}”\n\n${next ? `It would say: “${next}”` : 'It would be deleted.'}`];
  });
  if (lost.length === 0) return null;
  return {
    title: `Replace ${subject}?`,
    message: lost.join('\n\n'),
    confirmLabel: 'Replace it',
    isDestructive: true,
  };
}
