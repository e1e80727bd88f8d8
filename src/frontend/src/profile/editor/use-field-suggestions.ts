import type { GuidedSuggestion, SuggestionRequest } from '../../../../shared/guided-profile.js';
import { sendJson } from '../../lib/api.js';
import { useAttempts } from '../../lib/use-attempts.js';
import type { ProfileSources } from '../generate/analysis-sources.js';
import { showNotice, tellInNotice } from '../show-notice.js';
import { PROFILE_EDITOR_FIELDS, type ProfileField } from './profile-editor-fields.js';
import { changeField, type FieldValue, readEdit } from './use-profile-editor.js';

type Options = { sources: ProfileSources; readField: (field: ProfileField) => FieldValue };

/** Lets a model fill single fields from the user's memories; several at once, if the user likes. */
export function useFieldSuggestions({ sources, readField }: Options) {
  const { attempt, isRunning } = useAttempts(tellInNotice);

  async function suggest(field: ProfileField): Promise<void> {
    const { path, questionId, prompt, type, listMax, maxLength, hint } = field;
    const writtenBefore = readEdit(path);
    const work = async () => {
      const { suggestion } = await sendJson<GuidedSuggestion>('POST', '/api/profile/guided/suggest', {
        questionId,
        prompt,
        inputType: type === 'list' ? 'list' : undefined,
        listMax,
        maxLength,
        hint,
        currentAnswers: listAnswers(readField),
        ...sources,
      } satisfies SuggestionRequest);
      if (readEdit(path) === writtenBefore) {
        changeField(path, type === 'list' ? [suggestion].flat() : String(suggestion));
        showNotice('Field suggestion applied.');
      } else showNotice('You have written in this field meanwhile, so the suggestion was left out.', 5000);
    };
    await attempt('Suggest failed', work, path);
  }

  return { isRunning, suggest };
}

/** What is known already, which the model is not to repeat. */
function listAnswers(readField: Options['readField']): Record<string, string> {
  const answers = Object.values(PROFILE_EDITOR_FIELDS)
    .flat()
    .map((field) => {
      const value = readField(field);
      return [field.questionId, typeof value === 'string' ? value : value.join('; ')] as const;
    });
  return Object.fromEntries(answers.filter(([, text]) => text.trim()));
}
