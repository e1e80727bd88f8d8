import { MessageCircleQuestionMark } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { openView } from '#lib/window/navigation.js';
import { readSummary } from '#shared/profile/profile-portrait.js';
import { shortenText } from '#shared/texts/cut-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { TextBox } from '../text-box.js';
import { ProfileSheet } from './profile-sheet.js';

const SUMMARY_LENGTH = 800;

/** The profile field by field. Its summary is only shown. */
export function WayfoldEditor({ profile }: { profile: JsonRecord }) {
  const summary = readSummary(profile);
  return (
    <div className="flex flex-col gap-6">
      <div className="flex flex-wrap items-start justify-between gap-x-8 gap-y-3">
        <p className="max-w-[80ch] flex-1 basis-80 text-ink-soft">
          Review and edit each field in your canonical profile. Use the <b>AI Suggest</b> button on any field
          to pull a fresh value from the data sources selected above in Auto-Generate.
        </p>
        <Button size="small" onClick={() => openView('contextProfile')}>
          <MessageCircleQuestionMark /> Guided questions
        </Button>
      </div>
      {summary && (
        <div>
          <p className="mb-1.5 text-ink-faint text-xs">
            Current AI-generated summary (regenerate via Auto-Generate — not edited here)
          </p>
          <TextBox label="Summary" text={shortenText(summary, SUMMARY_LENGTH)} isSmall />
        </div>
      )}
      <ProfileSheet isEditor />
    </div>
  );
}
