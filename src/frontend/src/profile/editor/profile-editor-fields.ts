export type ProfileField = {
  /** Where it stands in the profile, such as `core_profile.name`. */
  path: string;
  /** The guided questions' own id where there is one: memories are looked for by it. */
  questionId: string;
  prompt: string;
  type: 'text' | 'textarea' | 'list';
  hint?: string;
  maxLength?: number;
  listMax?: number;
};

/** All that the user can edit by hand, by the heading that it stands under. */
export const PROFILE_EDITOR_FIELDS: Record<string, ProfileField[]> = {
  Identity: [
    {
      path: 'core_profile.name',
      questionId: 'name',
      prompt: 'What name should we use?',
      type: 'text',
      maxLength: 50,
    },
    {
      path: 'core_profile.profession',
      questionId: 'profession',
      prompt: 'Your role or profession?',
      type: 'text',
      maxLength: 120,
    },
    {
      path: 'core_profile.primary_focus',
      questionId: 'primary_focus',
      prompt: 'Primary focus right now?',
      type: 'textarea',
      hint: '1-2 sentences',
      maxLength: 300,
    },
  ],
  'Expertise & Values': [
    {
      path: 'domain_expertise',
      questionId: 'domains',
      prompt: 'What are your areas of expertise?',
      type: 'list',
      listMax: 10,
    },
    {
      path: 'values_and_priorities',
      questionId: 'values',
      prompt: 'What are your values and priorities?',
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
      prompt: 'Which development tools do you use?',
      type: 'list',
      listMax: 15,
    },
    {
      path: 'tools_and_workflows.custom_tools',
      questionId: 'tools',
      prompt: 'Which other tools are at the core of your work?',
      type: 'list',
      listMax: 15,
    },
    {
      path: 'tools_and_workflows.notes',
      questionId: 'tools_notes',
      prompt: 'What should be known about how you use your tools?',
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
      prompt: 'What else should be known about your working style?',
      type: 'textarea',
      hint: '2-3 sentences',
      maxLength: 600,
    },
  ],
};

/** "core_profile.primary_focus" → "Primary focus" */
export function nameField(path: string): string {
  const name = path.split('.').at(-1)!.replaceAll('_', ' ');
  return name.charAt(0).toUpperCase() + name.slice(1);
}
