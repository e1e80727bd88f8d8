/*
 * Edits one path that stands for two settings, the program's path and whether it is used. The form
 * starts from the path in use, and submitting it passes the typed text through readTypedPath
 * before both settings are saved.
 */
import { useForm } from '#lib/forms/use-form.js';
import { attempt } from '#lib/server/use-attempts.js';
import { saveSettings, useSettings } from '#lib/settings/settings.js';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { readTypedPath } from '#shared/texts/typed-path.js';

/** The program that the user has for turning notebooks into Markdown. It works on each notebook that comes in from now on. */
export function ExporterProgram() {
  const { data: settings } = useSettings();
  const { onenoteAutoConvert = false, onenoteMdExporterPath = '' } = settings ?? {};
  // A stored path counts as empty while conversion is off, so the field shows a path just when the
  // program is in use.
  const current = onenoteAutoConvert ? onenoteMdExporterPath : '';
  const form = useForm({ name: 'onenote-exporter', stored: { path: current } });
  // Both settings are written together: an empty path turns conversion off, another one turns it
  // on.
  const save = (path: string) =>
    saveSettings({ onenoteMdExporterPath: path, onenoteAutoConvert: path !== '' });
  return (
    <form
      className="flex flex-wrap items-start gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        // A path that the form does not hand over falls back to the current one, so saving does
        // not clear it by accident.
        void attempt('This was not saved', () =>
          form.save(({ path = current }) => save(readTypedPath(path))),
        );
      }}
    >
      <TextField
        label="Program that turns notebooks into Markdown"
        hint={
          current
            ? 'It is started for every notebook that you drop here. Empty the field to stop that.'
            : 'If you have an exporter on this computer, it can do that for every notebook that you drop here.'
        }
        placeholder="Path of the program"
        spellCheck={false}
        className="min-w-64 flex-1"
        value={form.values.path}
        onChange={({ target }) => form.change({ path: target.value })}
      />
      <Button type="submit" className="mt-6.5 h-9!" disabled={!form.isChanged}>
        Save
      </Button>
    </form>
  );
}
