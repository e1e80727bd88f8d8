/*
 * Shows the summary of the user's profile with its ways out, and swaps it for an editor on
 * request. Portrait decides which of the two is on screen; PortraitEditor holds the draft in a
 * form and hands it to SaveIdentityButton. The saved summary comes in as a prop and is not changed
 * here, so after saving, the new text has to arrive from the parent.
 */
import { Copy, Pencil } from 'lucide-react';
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { useForm } from '#lib/forms/use-form.js';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { Button } from '#lib/ui/button.js';
import { RichText } from '#lib/ui/rich-text/rich-text.js';
import { copyMicroPrompt } from './copy-micro-prompt.js';
import { copySummary } from './copy-with-notice.js';
import { SaveIdentityButton } from './generate/save-identity-button.js';
import { ReadOn } from './read-on.js';
import { useProfileExport } from './use-profile-export.js';

/**
 * Given to useEditor and useForm alike, so that both speak of the same form. It has to stay one
 * name for the two.
 */
const FORM = 'portrait';

type PortraitProps = {
  summary: string;
  /** A model has just written it. */
  isNew: boolean;
};

/** Who the user is in whole sentences, as a model has written it or they themselves. */
export function Portrait({ summary, isNew }: PortraitProps) {
  // Records the click on Edit and is handed to useEditor, which has the last word through
  // editor.isOpen. It is set back on closing, so that the next click is a change again.
  const [isAsked, setIsAsked] = useState(false);
  const editor = useEditor({ name: FORM, isAsked, onClose: () => setIsAsked(false) });
  const { isExporting, exportProfile } = useProfileExport();
  const title = isNew ? 'Generated Context Profile' : 'Current AI Profile Summary';
  // Stands below all the hooks: returning any earlier would change their number between renders,
  // which React does not allow.
  if (editor.isOpen) return <PortraitEditor title={title} summary={summary} onClose={editor.close} />;
  // A new summary differs from a current one in its title, in the extra button that fills the
  // fields from it and in the note at the end. The text and the other buttons are the same for
  // both.
  return (
    <section aria-label={title} className="border-line border-t pt-4 first:border-t-0 first:pt-0">
      <header className="mb-2 flex items-center gap-1">
        <h2 className="mr-auto font-medium text-ink-faint text-sm">{title}</h2>
        <Button size="small" onClick={() => setIsAsked(true)}>
          <Pencil /> Edit
        </Button>
      </header>
      <ReadOn length={summary.length} beginning="max-h-64">
        <div className="max-w-[80ch] text-base leading-7">
          <MarkdownLite text={summary} />
        </div>
      </ReadOn>
      <div className="mt-3 flex flex-wrap gap-2">
        <Button size="small" onClick={() => void copySummary(summary)}>
          <Copy /> Copy to Clipboard
        </Button>
        <Button
          size="small"
          title="You in a few sentences, for the settings of another AI"
          onClick={() => void copyMicroPrompt()}
        >
          Copy Micro Prompt
        </Button>
        <Button size="small" disabled={isExporting} onClick={() => void exportProfile()}>
          {isExporting ? 'Exporting…' : 'Export Profile'}
        </Button>
        {isNew && <SaveIdentityButton look="quiet" size="small" summary={summary} />}
      </div>
      {isNew ? (
        <p className="mt-2 text-ink-faint text-xs">
          It is saved already. "Save as Identity" only fills the fields below from this text once more.
        </p>
      ) : (
        <p className="mt-2 text-ink-faint text-xs">
          This summary will be updated when you generate a new profile
          {/* Where there is room, that stands beside it. */}
          <span className="@4xl:hidden"> below</span>.
        </p>
      )}
    </section>
  );
}

type PortraitEditorProps = { title: string; summary: string; onClose: () => void };

function PortraitEditor({ title, summary, onClose }: PortraitEditorProps) {
  // The summary from the props is the stored state that the draft is measured against; the draft
  // itself is form.values.summary, and that is what gets saved.
  const form = useForm({ name: FORM, stored: { summary } });
  // Keeps the draft as it was at the first render. Each keystroke changes form.values, and without
  // this the editor would be given a new initialText while the user is typing.
  const [start] = useState(form.values.summary);
  const onSaved = (isPromoted: boolean) => {
    // Without a promotion the editor stays open and the draft is kept, so the user can go on from
    // the same text.
    if (!isPromoted) return;
    // The draft is dropped before the editor closes, since it has been taken over by now. Cancel
    // takes another way, through form.leave, which is given onClose to call.
    form.forget();
    onClose();
  };
  return (
    <section aria-label={title} className="border-line border-t pt-4 first:border-t-0 first:pt-0">
      <div className="h-[60vh] overflow-hidden rounded-md border border-line-strong">
        <RichText
          label="Profile summary"
          format="markdown"
          initialText={start}
          onChange={(text) => form.change({ summary: text })}
        />
      </div>
      <div className="mt-3 flex items-center gap-2">
        <SaveIdentityButton look="primary" summary={form.values.summary} onSaved={onSaved} />
        <Button look="quiet" onClick={() => form.leave(onClose)}>
          Cancel
        </Button>
        <p className="text-ink-faint text-sm">The fields below follow your text.</p>
      </div>
    </section>
  );
}
