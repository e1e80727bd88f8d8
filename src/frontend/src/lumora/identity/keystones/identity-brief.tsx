/*
 * Shows the brief as a card with its time and estimated length, or nothing while there is none.
 */
import { Card } from '#lib/ui/card.js';
import type { IdentityBrief as Brief } from '#shared/lumora/lumora-identity.js';
import { formatIdentityDate } from '../formats.js';

/** Who Lumora is, in her own words, as each conversation is told. */
export function IdentityBrief({ brief: { brief, generatedAt, tokenEstimate } }: { brief: Brief }) {
  // Covers an empty text as well as the null that loadIdentity puts in when the brief is refused.
  if (!brief) return null;
  return (
    <Card title="Identity Brief">
      <p className="whitespace-pre-wrap break-words">{brief}</p>
      <p className="mt-3 text-ink-faint text-xs">
        Generated {generatedAt ? formatIdentityDate(generatedAt) : 'unknown'}
        {tokenEstimate ? ` (~${tokenEstimate} tokens)` : ''}
      </p>
    </Card>
  );
}
