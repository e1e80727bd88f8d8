/*
 * Edits the address of the sitemap in the open piece and has the server read it on request. Typing
 * changes just the piece; the button saves it, asks for a refresh and takes the updated piece from
 * the answer. The single hint line below the field serves for errors, for the result and for the
 * number of known pages.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { IconButton } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { countOf } from '#lib/words/count-of.js';
import type { SitemapAnswer } from '#shared/writing/writing-sources.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { askWriting, PIECES } from '../state/writing-requests.js';

/** The user's own site, to whose pages drafts may link. */
export function SitemapField() {
  const writing = useWriting();
  const { sitemapUrl, sitemapPages } = usePiece();
  const [message, setMessage] = useState<string | null>(null);
  // Takes the setter as its way to report, so a failed attempt shows up in the same hint as the
  // messages set here.
  const { attempt, isRunning } = useAttempts(setMessage);
  const isBusy = isRunning();

  async function refresh(): Promise<void> {
    // A blank address ends here, before anything is saved or requested.
    if (!sitemapUrl.trim()) return setMessage('Paste a sitemap.xml URL first');
    await attempt({ otherwise: 'Sitemap fetch failed' }, async () => {
      // The server reads the address that it knows.
      const piece = await writing.savePiece();
      // Without a saved piece there is no refresh, as the server would not have the address just
      // typed.
      if (piece) setMessage(await refreshSitemap(piece.id));
    });
  }

  // Gives the text for the hint, or null when the pages were stored in full. The null also clears
  // an older message, so the hint falls back to the page count.
  async function refreshSitemap(id: string): Promise<string | null> {
    const path = `${PIECES}/${id}/refresh-sitemap`;
    const answer = await askWriting<SitemapAnswer>(path, { failure: 'Refresh failed' });
    // The piece is taken over before the message is set, so the new pages are in place when the
    // hint changes.
    await writing.takeAnswer(answer.piece);
    const { stored, totalDiscovered } = answer;
    // With 500 stored of 1200 found, the user is told that the list was cut. With 80 of 80 there
    // is nothing to add.
    return stored < totalDiscovered
      ? `Cached first ${stored.toLocaleString()} pages (sitemap has ${totalDiscovered.toLocaleString()} total — large sites are truncated to keep piece JSON bounded).`
      : null;
  }

  const count = sitemapPages.length;
  // Null for no pages, so that the hint goes on to its general advice instead of announcing 0
  // pages.
  const known = count > 0 ? `${countOf(count, 'page')} of your site can be linked.` : null;
  return (
    <div className="flex items-start gap-2">
      <TextField
        className="min-w-0 flex-1"
        label="Your site's sitemap"
        placeholder="https://example.com/sitemap.xml"
        maxLength={400}
        hint={message ?? known ?? 'Drafts can then link to your other pages.'}
        value={sitemapUrl}
        onChange={({ target }) => writing.editPiece({ sitemapUrl: target.value })}
      />
      <IconButton
        label="Read the sitemap"
        className="mt-[27px]"
        isBusy={isBusy}
        onClick={() => void refresh()}
      >
        {!isBusy && <RefreshCw />}
      </IconButton>
    </div>
  );
}
