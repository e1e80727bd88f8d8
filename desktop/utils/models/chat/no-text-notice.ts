/** What a provider's route answers for a model that wrote nothing. It is no answer, and nothing may keep it as one. */
export const NO_TEXT_NOTICE = '(tool request suppressed in Roundtable; no text returned)';
