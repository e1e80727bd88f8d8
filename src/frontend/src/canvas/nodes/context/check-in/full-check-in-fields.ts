import { asTheyAre, type CheckInField } from './check-in-field.js';

/** The user's whole situation, and how they want models to work with them. */
export const FULL_CHECK_IN_FIELDS: CheckInField[] = [
  { section: 'dynamic_context', name: 'today_focus', label: 'Today focus', kind: 'text' },
  {
    section: 'dynamic_context',
    name: 'deadline',
    label: 'Deadline (optional)',
    placeholder: 'YYYY-MM-DD',
    kind: 'text',
  },
  ...[
    { name: 'current_blockers', label: 'Current blockers (semicolon separated)' },
    { name: 'next_milestones', label: 'Next milestones (semicolon separated)' },
    { name: 'learning_now', label: 'Learning now (semicolon separated)' },
  ].map((list): CheckInField => ({ section: 'dynamic_context', ...list, kind: 'list', separator: ';' })),
  { section: 'dynamic_context', name: 'recent_win', label: 'Recent win (optional)', kind: 'text' },
  {
    section: 'dynamic_context',
    name: 'work_mode',
    label: 'Work mode',
    kind: 'choice',
    choices: asTheyAre('focus', 'explore', 'ship'),
  },
  ...[
    {
      name: 'response_style',
      label: 'Response style',
      choices: asTheyAre('concise', 'detailed', 'mixed'),
    },
    {
      name: 'format_pref',
      label: 'Format',
      choices: asTheyAre('bullets', 'prose', 'code-first'),
    },
    {
      name: 'autonomy_level',
      label: 'Autonomy',
      choices: asTheyAre('propose-only', 'propose+apply-safe', 'ask-each-step'),
    },
    {
      name: 'uncertainty_handling',
      label: 'Uncertainty',
      choices: asTheyAre('explore_options', 'give_decision'),
    },
    {
      name: 'debugging_style',
      label: 'Debugging',
      choices: asTheyAre('step_by_step', 'direct_fix', 'teach_me'),
    },
    {
      name: 'tone',
      label: 'Tone',
      choices: asTheyAre('professional', 'warm', 'playful'),
    },
  ].map((choice): CheckInField => ({ section: 'interaction_preferences', ...choice, kind: 'choice' })),
  { section: 'interaction_preferences', name: 'humor_ok', label: 'humor ok', kind: 'yes-no' },
];
