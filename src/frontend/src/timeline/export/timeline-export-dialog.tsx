/*
 * Lets the user pick dated events, set how they look, and take them away as an HTML page or as an
 * iframe snippet. The events are filtered and sorted once per list, the choice is kept as a set of
 * ids beside the settings, and both outputs are built from these three together. So the source
 * preview, the copy button, the text box and the saved file show the same choice at any moment.
 * Nothing here is sent to a server.
 */
import { Download } from 'lucide-react';
import { useMemo, useState } from 'react';
import { downloadFile } from '#lib/files/download-file.js';
import { Button } from '#lib/ui/button.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { TextArea } from '#lib/ui/field.js';
import { Folded } from '#lib/ui/folded.js';
import type { TimelineEvent } from '#shared/profile/timeline.js';
import {
  buildTimelineEmbedHtml,
  buildTimelineEmbedIframe,
  DEFAULT_EMBED_HEIGHT,
} from '../embed/build-timeline-embed.js';
import { EmbedSettings, type EmbedSettingsValue } from './embed-settings.js';
import { EventChoice, isDated } from './event-choice.js';

/**
 * Upper limit in pixels for the source box, whatever height the embed itself gets: a setting of
 * 300 gives a box of 300, one of 800 gives 460, and the rest scrolls.
 */
const TALLEST_PREVIEW = 460;

/** Makes a page of chosen events that lives without the application. */
export function TimelineExportDialog({
  events,
  onClose,
}: {
  events: readonly TimelineEvent[];
  onClose: () => void;
}) {
  // `filter` makes a new array, so the sort does not reorder the caller's list. The comparison
  // gives -1, 1 or 0, and events with the same date keep the order they came in.
  const dated = useMemo(
    () =>
      events
        .filter(isDated)
        .sort((a, b) => (a.eventDate < b.eventDate ? -1 : Number(a.eventDate > b.eventDate))),
    [events],
  );
  // Private events start out unchosen, so that one gets into the export only by the user's own
  // act. The initializer runs on the first render alone: an event that arrives while the dialog is
  // open is listed but not chosen.
  const [chosenIds, setChosenIds] = useState<ReadonlySet<string>>(
    () => new Set(dated.filter(({ isPrivate }) => !isPrivate).map(({ id }) => id)),
  );
  const [settings, setSettings] = useState<EmbedSettingsValue>({
    theme: 'dark',
    height: DEFAULT_EMBED_HEIGHT,
    title: '',
    attribution: true,
  });

  // Page and snippet come from one memo, so they cannot differ in events or options. They are
  // rebuilt at each change of the choice or a setting.
  const { page, snippet } = useMemo(() => {
    // Filtering `dated`, not walking the set, keeps the events in date order whatever the order of
    // choosing, and passes over ids whose event has gone from the list.
    const chosen = dated.filter(({ id }) => chosenIds.has(id));
    // With nothing chosen the builders are not called. The empty page brings up the hint in place
    // of the preview and disables the .html button, and the empty snippet lets the placeholder
    // show.
    if (chosen.length === 0) return { page: '', snippet: '' };
    // The title is trimmed for the output only. Trimming it in the state would take away a space
    // while the user is still typing the next word.
    const options = { ...settings, title: settings.title.trim() };
    return {
      page: buildTimelineEmbedHtml(chosen, options),
      snippet: buildTimelineEmbedIframe(chosen, options),
    };
  }, [dated, chosenIds, settings]);

  // Reached only through a button that is disabled while `page` is empty, so no empty file is
  // written.
  const save = () => {
    downloadFile(new Blob([page], { type: 'text/html' }), 'timeline.html', 'Timeline exported.');
  };

  return (
    <Dialog isOpen width="large" title="Export Timeline" onClose={onClose}>
      <div className="grid grid-cols-1 gap-6 pb-5 md:grid-cols-[minmax(0,2fr)_minmax(0,3fr)]">
        <EventChoice events={dated} chosenIds={chosenIds} onChange={setChosenIds} />
        <div className="flex min-w-0 flex-col gap-4">
          <EmbedSettings value={settings} onChange={setSettings} />
          {page ? (
            <Folded label="HTML source preview">
              <section
                aria-label="Timeline HTML source preview"
                // biome-ignore lint/a11y/noNoninteractiveTabindex: a box that scrolls must be reached by keyboard
                tabIndex={0}
                style={{ height: Math.min(settings.height, TALLEST_PREVIEW) }}
                className="overflow-y-auto rounded-md border border-line bg-ground p-3"
              >
                <pre className="whitespace-pre-wrap break-all font-mono text-ink-faint text-xs">{page}</pre>
              </section>
            </Folded>
          ) : (
            <p className="rounded-md border border-line border-dashed px-4 py-4 text-center text-ink-faint text-sm">
              Select at least one event to generate source.
            </p>
          )}
          <section className="flex flex-col gap-2 border-line border-t pt-4">
            <div className="flex items-center gap-2">
              <h3 className="min-w-0 flex-1 font-medium">Embed code (paste into any page)</h3>
              <CopyButton look="primary" text={snippet} copiedForMs={1500} />
              <Button size="small" title="Save as a web page" disabled={!page} onClick={save}>
                <Download /> .html
              </Button>
            </div>
            <TextArea
              label="Embed code"
              isLabelHidden
              readOnly
              rows={3}
              placeholder="Your embed code will appear here."
              value={snippet}
              onFocus={(event) => event.target.select()}
              className="[&_textarea]:font-mono [&_textarea]:text-xs"
            />
            <p className="text-ink-faint text-sm">
              The .html file is a web page of its own that works without Kestrelbay: to keep, to send, or for
              your own website.
            </p>
          </section>
        </div>
      </div>
    </Dialog>
  );
}
