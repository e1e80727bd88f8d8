/*
 * Edits one profile field in place, as a growing text area or as a list, with a button that asks a
 * model for a suggestion. Values are read from and written to the shared editor on each change, so
 * this component keeps no draft of its own. Escape resets the field and leaves, Enter in a text
 * saves, and a press or a focus move outside only leaves. Leaving does not discard anything:
 * ProfileFact keeps the field open while it has unsaved changes or a suggestion is running.
 */
import { Sparkles } from 'lucide-react';
import { type FocusEvent, type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextArea } from '#lib/ui/field.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { ProfileFactProps } from './profile-fact.js';
import { ProfileListEditor } from './profile-list-editor.js';
import type { useFieldSuggestion } from './use-field-suggestion.js';

/**
 * Holds for list fields that set no listMax of their own.
 */
const DEFAULT_LIST_MAX = 10;

type FactEditorProps = ProfileFactProps & ReturnType<typeof useFieldSuggestion>;

/** The field in the place of what it changes, with a model's help for who wants it. */
export function FactEditor({
  field,
  label,
  editor,
  onLeave,
  onSave,
  isAsked,
  suggestion,
  suggest,
}: FactEditorProps) {
  const { prompt, hint, type, maxLength, listMax = DEFAULT_LIST_MAX } = field;
  const value = editor.readField(field);
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape') {
      // Keeps the key from handlers further up, which might react to Escape as well.
      event.stopPropagation();
      // Reset comes with leaving, because a field that still counts as edited would stay open.
      editor.resetField(field);
      onLeave();
    }
    // In a list, Enter adds an item.
    if (event.key === 'Enter' && !event.shiftKey && event.target instanceof HTMLTextAreaElement) {
      // Without this, Enter would also put a line break into the text. Shift+Enter skips the
      // branch and still makes one.
      event.preventDefault();
      onSave();
    }
  };
  const frame = useRef<HTMLDivElement>(null);
  // The listener below is attached once, on mount. The effect event lets it call the onLeave of
  // the latest render and not the one from the first.
  const leave = useEffectEvent(onLeave);
  // A button in it may be disabled once it was pressed: then the focus is nowhere, and cannot leave.
  useEffect(() => {
    const onPress = ({ target }: PointerEvent) => {
      // Presses inside the frame, such as on the suggestion button, do not count as leaving.
      if (!frame.current?.contains(target as Node)) leave();
    };
    document.addEventListener('pointerdown', onPress);
    return () => document.removeEventListener('pointerdown', onPress);
  }, []);
  const onBlur = ({ currentTarget, relatedTarget }: FocusEvent) => {
    // relatedTarget is null when the focus goes to no element, for instance when the window loses
    // it or a focused button is disabled. The field stays open then, and the pointer listener
    // handles a press elsewhere.
    if (relatedTarget && !currentTarget.contains(relatedTarget as Node)) onLeave();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of the field in it
    <div
      ref={frame}
      onKeyDown={onKeyDown}
      onBlur={onBlur}
      className="col-span-full flex min-w-0 flex-col gap-2 rounded-md border border-line-strong bg-ground/40 p-3"
    >
      <div className="flex items-start justify-between gap-4">
        <div className="min-w-0 text-sm">
          <p className="font-medium">
            {label}
            {hint && <span className="font-normal text-ink-faint"> — {hint}</span>}
          </p>
          <p className="text-ink-soft">{prompt}</p>
        </div>
        <span className="flex shrink-0 items-center gap-1">
          <StopButton errand={suggestion} label={`Stop the suggestion for ${label}`} />
          <Button
            size="small"
            look="quiet"
            isBusy={suggestion.isRunning}
            aria-label={`AI Suggest: ${label}`}
            title="Suggest a value for this field using AI + your selected data sources"
            onClick={suggest}
          >
            {suggestion.isRunning ? (
              'Suggesting…'
            ) : (
              <>
                <Sparkles /> AI Suggest
              </>
            )}
          </Button>
        </span>
      </div>
      {type === 'list' ? (
        <ProfileListEditor
          label={label}
          value={Array.isArray(value) ? value : []}
          onChange={(items) => editor.changeField(field, items)}
          entry={editor.entryOf(field)}
          isAsked={isAsked}
          example={field.example}
          max={listMax}
        />
      ) : (
        <TextArea
          label={label}
          isLabelHidden
          autoFocus={isAsked}
          rows={1}
          className="[&_textarea]:field-sizing-content [&_textarea]:resize-none"
          maxLength={maxLength}
          placeholder={field.example}
          value={textOf(value)}
          onFocus={({ target }) => target.setSelectionRange(target.value.length, target.value.length)}
          onChange={({ target }) => editor.changeField(field, target.value)}
        />
      )}
      <p className="text-ink-faint text-xs">
        {type === 'list' ? 'Enter adds it to the list' : 'Enter saves'} · Esc leaves it as it was
      </p>
    </div>
  );
}
