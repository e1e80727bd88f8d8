/**
 * Describes the profile fields that can be edited by hand, and how to put their names and values
 * into words. The table groups the fields under section headings, and each entry tells where its
 * value stands, how it is asked for and what limits it has. Labels are not stored but derived from
 * the path, so renaming a path also changes what the user reads. A new field therefore needs a
 * path whose last part makes a fitting label.
 */
export type ProfileField = {
  /** Where it stands in the profile, such as `core_profile.name`. */
  path: string;
  /** The guided questions' own id where there is one: memories are looked for by it. */
  questionId: string;
  prompt: string;
  /** What an empty field shows. */
  example?: string;
  /**
   * The editor tells only `list` from the rest: a list gets the list editor, while `text` and
   * `textarea` both get the same text area.
   */
  type: 'text' | 'textarea' | 'list';
  /**
   * Shown after the label, separated by a dash.
   */
  hint?: string;
  /**
   * Applies to texts only; the list editor is given listMax instead.
   */
  maxLength?: number;
  /**
   * Most items a list may have; the editor falls back to 10 without it.
   */
  listMax?: number;
};

/** All that the user can edit by hand, by the heading that it stands under. */
export const PROFILE_EDITOR_FIELDS: Record<string, ProfileField[]> = {
  Identity: [
    {
      path: 'core_profile.name',
      questionId: 'name',
      prompt: 'What name should we use?',
      example: 'Your name',
      type: 'text',
      maxLength: 50,
    },
    {
      path: 'core_profile.profession',
      questionId: 'profession',
      prompt: 'Your role or profession?',
      example: 'Nurse, photographer, student of law',
      type: 'text',
      maxLength: 120,
    },
    {
      path: 'core_profile.primary_focus',
      questionId: 'primary_focus',
      prompt: 'Primary focus right now?',
      example: 'A new kitchen, and a job to find until May',
      type: 'textarea',
      hint: '1-2 sentences',
      maxLength: 300,
    },
  ],
  'Expertise & Values': [
    {
      path: 'domain_expertise',
      questionId: 'domains',
      prompt: 'What are you good at?',
      example: 'Baking bread',
      type: 'list',
      listMax: 10,
    },
    {
      path: 'values_and_priorities',
      questionId: 'values',
      prompt: 'What matters to you?',
      example: 'Time with my family',
      type: 'list',
      listMax: 10,
    },
  ],
  'Tools & Workflows': [
    {
      path: 'tools_and_workflows.preferred_ai_models',
      questionId: 'preferred_ai_models',
      prompt: 'Which AI models do you prefer to work with?',
      type: 'list',
      listMax: 10,
    },
    {
      path: 'tools_and_workflows.development_tools',
      questionId: 'development_tools',
      prompt: 'Which programs do you work with?',
      type: 'list',
      listMax: 15,
    },
    {
      path: 'tools_and_workflows.custom_tools',
      questionId: 'tools',
      prompt: 'Which tools do you rely on?',
      example: 'A paper notebook',
      type: 'list',
      listMax: 15,
    },
    {
      path: 'tools_and_workflows.notes',
      questionId: 'tools_notes',
      prompt: 'How do you like to use them?',
      example: 'Few of them, and none that needs an account',
      type: 'textarea',
      hint: '1-2 sentences',
      maxLength: 400,
    },
  ],
  'Communication Style': [
    {
      path: 'communication_style.tone',
      questionId: 'communication_tone',
      prompt: 'In what tone do you like to communicate?',
      type: 'text',
      hint: 'A few words',
      maxLength: 120,
    },
    {
      path: 'communication_style.characteristics',
      questionId: 'communication_characteristics',
      prompt: 'What is typical of the way you communicate?',
      type: 'list',
      listMax: 10,
    },
  ],
  'Working Patterns': [
    {
      path: 'working_patterns.approach',
      questionId: 'working_approach',
      prompt: 'How do you approach your work?',
      type: 'textarea',
      maxLength: 300,
    },
    {
      path: 'working_patterns.decision_making',
      questionId: 'decision_making',
      prompt: 'How do you make decisions?',
      type: 'textarea',
      maxLength: 300,
    },
    {
      path: 'working_patterns.collaboration_style',
      questionId: 'collaboration_style',
      prompt: 'How do you like to work with others, people and AI?',
      type: 'textarea',
      maxLength: 300,
    },
    {
      path: 'working_patterns.problem_solving',
      questionId: 'problem_solving',
      prompt: 'How do you solve problems?',
      type: 'textarea',
      maxLength: 300,
    },
    {
      path: 'working_patterns.notes',
      questionId: 'working_notes',
      prompt: 'How do you like to work?',
      example: 'Early in the morning, and one thing at a time',
      type: 'textarea',
      hint: '2-3 sentences',
      maxLength: 600,
    },
  ],
};

/** "core_profile.primary_focus" → "Primary focus" */
export function nameField({ path }: ProfileField): string {
  // Takes the part after the last dot. A path without a dot, such as `domain_expertise`, is its
  // own last part, so there is always one and the assertion holds.
  return toTitle(path.split('.').at(-1)!);
}

/** For places without the headings of the sections, where "Notes" alone would say too little. */
export function nameFieldAlone(field: ProfileField): string {
  // Turning the dot into an underscore keeps the section in the name: `working_patterns.notes`
  // gives "Working patterns notes" where nameField gives "Notes". replace changes the first dot
  // only, which is enough as these paths have just one.
  return field.path.endsWith('.notes') ? toTitle(field.path.replace('.', '_')) : nameField(field);
}

/**
 * Makes a label out of a name in snake case: `preferred_ai_models` becomes "preferred ai models",
 * then "preferred AI models", then "Preferred AI models".
 */
function toTitle(name: string): string {
  // Underscores have to go first. They count as word characters, so `\b` would find no boundary
  // around the "ai" in `preferred_ai_models`. The boundaries also keep the letters "ai" within a
  // longer word as they are.
  const words = name.replaceAll('_', ' ').replace(/\bai\b/g, 'AI');
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** Uploaded profiles may hold more than texts. */
export function describeItem(item: unknown): string {
  // Texts are returned unchanged, without the quotes JSON would add. An object comes out as its
  // JSON, such as {"a":1}, where plain conversion to a string would give "[object Object]".
  return typeof item === 'string' ? item : JSON.stringify(item);
}
