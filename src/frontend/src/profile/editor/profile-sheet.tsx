import { type ReactNode, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { confirm } from '#lib/window/confirm.js';
import {
  nameField,
  nameFieldAlone,
  PROFILE_EDITOR_FIELDS,
  type ProfileField,
} from './profile-editor-fields.js';
import { ProfileFact, type ProfileFactProps } from './profile-fact.js';
import { PROFILE_FIELDS, type ProfileEditor, useProfileEditor } from './use-profile-editor.js';

const { Identity: IDENTITY = [], ...SECTIONS } = PROFILE_EDITOR_FIELDS;
const IDENTITY_LOOKS = ['title', 'lead', 'plain'] as const;

type ProfileSheetProps = {
  portrait?: ReactNode;
  /** Nothing is filled in, and the fields stand close together for a choice of where to begin. */
  isBlank?: boolean;
  /** Where one comes to edit, it says so even while all is saved. */
  isEditor?: boolean;
};

/** All that is known of the user on one page. Each part is changed where it stands, and saved with the others. */
export function ProfileSheet(props: ProfileSheetProps) {
  const editor = useProfileEditor();
  if (editor.isLoading) return <LoadingState label="Loading profile…" />;
  if (editor.loadError) {
    return (
      <ErrorState
        title="Your profile could not be loaded"
        message={editor.loadError}
        onRetry={editor.reload}
      />
    );
  }
  return <LoadedSheet {...props} editor={editor} />;
}

function LoadedSheet({ portrait, isBlank, isEditor, editor }: ProfileSheetProps & { editor: ProfileEditor }) {
  const [asked, setAsked] = useState<string | null>(null);
  /** Whether a field said something before the user began to change it: nothing moves away while they fill it in. */
  const [wasFilled, setWasFilled] = useState<Record<string, boolean>>({});
  const isFilled = (field: ProfileField) =>
    isEditor || (wasFilled[field.path] ?? editor.readField(field).length > 0);
  const ask = (field: ProfileField) => {
    setWasFilled((known) => ({ [field.path]: isFilled(field), ...known }));
    setAsked(field.path);
  };
  const save = async () => {
    if (!editor.isDirty || (await editor.save())) setAsked(null);
  };
  const factOf = (field: ProfileField, look?: ProfileFactProps['look']) => (
    <ProfileFact
      key={field.path}
      field={field}
      label={isBlank ? nameFieldAlone(field) : nameField(field)}
      editor={editor}
      look={look}
      isAsked={asked === field.path}
      onAsk={() => ask(field)}
      onLeave={() => setAsked((now) => (now === field.path ? null : now))}
      onSave={() => void save()}
    />
  );
  const saveBar = (isEditor || editor.isDirty || editor.isSaving) && (
    <SaveBar editor={editor} onSave={() => void save()} />
  );
  if (isBlank) {
    return (
      <div className="flex flex-col gap-5">
        <h2 className="font-medium text-ink-faint text-sm">Or begin with any of these</h2>
        <div className="grid grid-cols-[repeat(auto-fill,minmax(11rem,1fr))] gap-x-6 gap-y-3">
          {PROFILE_FIELDS.map((field) => factOf(field))}
        </div>
        {saveBar}
      </div>
    );
  }
  // What there is to read comes first.
  const identity = IDENTITY.map((field, index) => ({ field, look: IDENTITY_LOOKS[index] }));
  const known = identity.filter(({ field }) => isFilled(field));
  const unknown = identity.filter(({ field }) => !isFilled(field));
  const sections = Object.entries(SECTIONS);
  const told = sections.filter(([, fields]) => fields.some(isFilled));
  return (
    <div className="flex flex-col gap-7">
      {known.length > 0 && (
        <header className="flex flex-col gap-1">{known.map(({ field, look }) => factOf(field, look))}</header>
      )}
      {portrait}
      {unknown.length > 0 && (
        <div className="flex flex-wrap gap-x-8 gap-y-2">
          {unknown.map(({ field, look }) => factOf(field, look))}
        </div>
      )}
      {[...told, ...sections.filter((section) => !told.includes(section))].map(([title, fields]) => (
        <section key={title} aria-label={title} className="border-line border-t pt-4">
          <h2 className="mb-2 font-medium text-ink-faint text-sm">{title}</h2>
          <div className="grid grid-cols-[repeat(auto-fill,minmax(15rem,1fr))] gap-x-8 gap-y-2">
            {fields.map((field) => factOf(field))}
          </div>
        </section>
      ))}
      {saveBar}
    </div>
  );
}

function SaveBar({ editor, onSave }: { editor: ProfileEditor; onSave: () => void }) {
  const { isDirty, isSaving } = editor;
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
    <footer className="stays-below z-10 -mx-5 -mb-5 flex items-center gap-3 rounded-b-lg border-line border-t bg-panel px-5 py-3">
      <Button look="primary" disabled={!isDirty || isSaving} onClick={onSave}>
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
  );
}
