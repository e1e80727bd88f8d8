import { shortenText } from '../../../../shared/cut-text.js';
import { confirm } from '../../lib/confirm.js';
import { Button } from '../../lib/ui/button.js';
import { ErrorState, LoadingState } from '../../lib/ui/states.js';
import type { ProfileSources } from '../generate/analysis-sources.js';
import { TextBox } from '../text-box.js';
import { PROFILE_EDITOR_FIELDS } from './profile-editor-fields.js';
import { ProfileFieldRow } from './profile-field-row.js';
import { useProfileEditor } from './use-profile-editor.js';

const SUMMARY_LENGTH = 800;

/** The profile field by field. Its summary is only shown: models write that one. */
export function WayfoldEditor({ sources }: { sources: ProfileSources }) {
  const editor = useProfileEditor();
  const { summary, isDirty, isSaving } = editor;
  if (editor.isLoading) return <LoadingState label="Loading profile…" />;
  if (editor.loadError) {
    return <ErrorState message={`Load failed: ${editor.loadError}`} onRetry={editor.reload} />;
  }

  const discard = async () => {
    const isWanted = await confirm({
      title: 'Discard what you have changed?',
      message: 'The fields go back to what is saved.',
      confirmLabel: 'Discard',
      isDestructive: true,
    });
    if (isWanted) editor.discard();
  };

  return (
    <div className="flex flex-col gap-6">
      <p className="text-ink-soft">
        Review and edit each field in your canonical profile. Use the <b>AI Suggest</b> button on any field to
        pull a fresh value from the data sources selected above in Auto-Generate.
      </p>
      {summary && (
        <div>
          <p className="mb-1.5 text-ink-faint text-xs">
            Current AI-generated summary (regenerate via Auto-Generate — not edited here)
          </p>
          <TextBox label="Summary" text={shortenText(summary, SUMMARY_LENGTH)} isSmall />
        </div>
      )}
      {Object.entries(PROFILE_EDITOR_FIELDS).map(([title, fields]) => (
        <section key={title} aria-label={title} className="flex flex-col gap-4">
          <h3 className="border-line border-b pb-1.5 font-semibold">{title}</h3>
          {fields.map((field) => (
            <ProfileFieldRow key={field.path} field={field} editor={editor} sources={sources} />
          ))}
        </section>
      ))}
      <footer className="stays-below -mx-5 -mb-5 flex items-center gap-3 rounded-b-lg border-line border-t bg-panel px-5 py-3">
        <Button look="primary" disabled={!isDirty || isSaving} onClick={() => void editor.save()}>
          {isSaving ? 'Saving…' : 'Save Changes'}
        </Button>
        {!isSaving && (
          <span role="status" className={isDirty ? 'text-sm text-sun' : 'text-ink-faint text-sm'}>
            {isDirty ? '● Unsaved changes' : 'Up to date'}
          </span>
        )}
        {isDirty && !isSaving && (
          <Button look="quiet" className="ml-auto" onClick={() => void discard()}>
            Discard
          </Button>
        )}
      </footer>
    </div>
  );
}
