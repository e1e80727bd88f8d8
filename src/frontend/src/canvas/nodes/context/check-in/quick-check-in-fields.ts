import type { CheckInField } from './check-in-field.js';

/** What changes from day to day. */
export const QUICK_CHECK_IN_FIELDS: CheckInField[] = [
  {
    section: 'dynamic_context',
    name: 'today_focus',
    label: "Today's Focus",
    placeholder: 'What are you working on?',
    kind: 'text',
  },
  {
    section: 'dynamic_context',
    name: 'work_mode',
    label: 'Mode',
    kind: 'choice',
    choices: [
      { value: 'focus', label: 'Focus' },
      { value: 'explore', label: 'Explore' },
      { value: 'ship', label: 'Ship' },
    ],
  },
  {
    section: 'dynamic_context',
    name: 'current_blockers',
    label: 'Blockers (one per line)',
    kind: 'list',
    separator: '\n',
  },
  {
    section: 'interaction_preferences',
    name: 'format_pref',
    label: 'Format Preference',
    kind: 'choice',
    choices: [
      { value: 'bullets', label: 'Bullets' },
      { value: 'prose', label: 'Prose' },
      { value: 'mixed', label: 'Mixed' },
      { value: 'code_heavy', label: 'Code Heavy' },
    ],
  },
];
