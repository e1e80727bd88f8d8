import { useErrand } from '#lib/work/use-errand.js';
import type { GuidedSuggestion, SuggestionRequest } from '#shared/profile/guided-profile.js';
import { useProfileSources } from '../generate/profile-sources.js';
import { showNotice, tellInNotice, tellSuggested } from '../show-notice.js';
import type { ProfileField } from './profile-editor-fields.js';
import { type FieldValue, PROFILE_FIELDS, type ProfileEditor } from './use-profile-editor.js';

/** By path: what the user had written in a field when they asked for a suggestion. */
const askedOver = new Map<string, FieldValue | undefined>();

/** Lets a model fill a field from the user's memories; several at once, if the user likes. */
export function useFieldSuggestion(field: ProfileField, editor: ProfileEditor) {
  const { sources } = useProfileSources();
  const { readField, readEdit, changeField } = editor;
  const { path, questionId, prompt, type, listMax, maxLength, hint } = field;
  const suggestion = useErrand<GuidedSuggestion>(`suggestion/${questionId}`, {
    path: '/api/profile/guided/suggest',
    failure: 'Suggest failed',
    tell: tellInNotice,
    onDone({ suggestion }) {
      if (readEdit(field) === askedOver.get(path)) {
        const replaced = readField(field);
        changeField(field, type === 'list' ? [suggestion].flat() : String(suggestion));
        tellSuggested(replaced, (value) => changeField(field, value));
      } else showNotice('You have written in this field meanwhile, so the suggestion was left out.', 5000);
    },
  });

  function suggest(): void {
    askedOver.set(path, readEdit(field));
    void suggestion.start({
      questionId,
      prompt,
      inputType: type === 'list' ? 'list' : undefined,
      listMax,
      maxLength,
      hint,
      currentAnswers: listAnswers(readField),
      ...sources,
    } satisfies SuggestionRequest);
  }

  return { suggestion, suggest };
}

/** What is known already, which the model is not to repeat. */
function listAnswers(readField: ProfileEditor['readField']): Record<string, string> {
  const answers = PROFILE_FIELDS.map((field) => {
    const value = readField(field);
    return [field.questionId, typeof value === 'string' ? value : value.join('; ')] as const;
  });
  return Object.fromEntries(answers.filter(([, text]) => text.trim()));
}
