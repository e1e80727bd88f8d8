/*
 * The dialog in which a new tone profile is put together. State and requests live in
 * useToneEditor; this component lays them out and picks what to show. Samples come in by a paste
 * form, a page form or chosen files, and land in one list below. Analysis needs at least one
 * sample, and while it runs the Cancel button gives way to one that stops it. Failures of
 * fetching, reading files and analysis share the one error line of the dialog.
 */
import { ClipboardPaste, Globe, Upload } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import { Dialog } from '#lib/ui/dialog.js';
import { TextField } from '#lib/ui/field.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { ChooseFilesButton } from '../sources/choose-files-button.js';
import { usePiece } from '../state/use-writing.js';
import { PageSampleForm } from './page-sample-form.js';
import { PasteSampleForm } from './paste-sample-form.js';
import { SampleRow } from './sample-row.js';
import { useToneEditor } from './use-tone-editor.js';

/** Gathers texts in the voice that is wanted, and has a model describe it. */
export function ToneProfileEditor({ onClose }: { onClose: () => void }) {
  // For display only: 'blog_post' would read 'blog post'. The hook takes the type from the piece
  // itself, so the request carries it with its underscores.
  const writingType = usePiece().writingType.replace(/_/g, ' ');
  // The hook gets onClose as its way to finish: the dialog goes by itself once the new profile has
  // been written and attached to the piece.
  const editor = useToneEditor(onClose);
  // With panel null the three ways to add a sample are offered; 'paste' or 'url' puts the matching
  // form in their place. Files have no panel, as choosing them adds them at once.
  const { samples, panel, setPanel, isFetching, analysis, error } = editor;
  // Already formatted as text, so it is fit for showing but not for reckoning. Samples of 1200 and
  // 300 characters give 1,500 in an English locale, and an empty list gives 0.
  const length = samples.reduce((sum, { content }) => sum + content.length, 0).toLocaleString();
  // Cancel and the dialog's own closing both pass through leave, which asks first if something
  // would be lost. Calling onClose directly would skip that question.
  const close = () => editor.leave(onClose);

  return (
    <Dialog
      isOpen
      title="New Tone Profile"
      description={`For ${writingType} — add 3+ samples of writing in the voice you want to capture`}
      closesOnPressOutside={false}
      onClose={close}
      failure={error}
      footer={
        <>
          <p className="mr-auto self-center text-ink-faint text-sm">
            {samples.length === 0
              ? 'Add at least one sample to enable analysis'
              : `Ready: ${samples.length} sample${samples.length === 1 ? '' : 's'}, ~${length} chars`}
          </p>
          {analysis.isRunning ? (
            <StopButton errand={analysis} size="normal" />
          ) : (
            <Button onClick={close}>Cancel</Button>
          )}
          <Button
            look="primary"
            isBusy={analysis.isRunning}
            disabled={samples.length === 0}
            onClick={() => void editor.analyze()}
          >
            {analysis.isRunning ? 'Analyzing…' : 'Analyze & Save'}
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-5">
        <TextField
          label="Profile label"
          maxLength={120}
          placeholder={`My ${writingType} voice`}
          hint="Leave blank for an auto-generated label. You can maintain multiple profiles per writing type."
          value={editor.label}
          onChange={({ target }) => editor.setLabel(target.value)}
        />
        <Captioned
          title={`Samples (${samples.length} · ${length} chars)`}
          actions={
            <span className="text-ink-faint text-xs">3+ samples recommended for a strong profile</span>
          }
        >
          <div className="flex flex-col gap-3">
            {panel === null && (
              <div className="flex flex-wrap gap-2">
                <Button size="small" onClick={() => setPanel('paste')}>
                  <ClipboardPaste /> Paste text
                </Button>
                <Button size="small" onClick={() => setPanel('url')}>
                  <Globe /> Fetch URL
                </Button>
                <ChooseFilesButton
                  accept=".txt,.md,.markdown,text/plain,text/markdown"
                  isMultiple
                  isBusy={isFetching}
                  onFiles={(files) => void editor.addFiles(files)}
                >
                  {!isFetching && <Upload />} Upload file
                </ChooseFilesButton>
              </div>
            )}
            {panel === 'paste' && <PasteSampleForm onAdd={editor.addText} onClose={() => setPanel(null)} />}
            {panel === 'url' && (
              <PageSampleForm isBusy={isFetching} onAdd={editor.addPage} onClose={() => setPanel(null)} />
            )}
            {samples.length === 0 && (
              <p className="rounded-md border border-line border-dashed p-4 text-ink-faint text-sm">
                No samples yet. Add a few above — the more material, the more accurate the analyzed voice.
              </p>
            )}
            <ol className="flex flex-col">
              {samples.map((sample, position) => (
                <SampleRow
                  key={sample.id}
                  sample={sample}
                  number={position + 1}
                  onRemove={() => editor.removeSample(sample.id)}
                />
              ))}
            </ol>
          </div>
        </Captioned>
      </div>
    </Dialog>
  );
}
