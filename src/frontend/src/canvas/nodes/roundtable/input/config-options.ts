/** What can be chosen for a roundtable. */
export type Option = { value: string; label: string; tooltip: string; hint: string };

export const SYNTHESIS_DEPTHS: Option[] = [
  {
    value: 'basic',
    label: 'Basic (1.2x)',
    tooltip:
      'Concise synthesis (250-400 words). Quick overview of agreements, disagreements, and key insights. Best for simple queries.',
    hint: 'Concise synthesis (250-400 words). Quick overview of agreements, disagreements, and key insights.',
  },
  {
    value: 'deep',
    label: 'Deep (1.8x)',
    tooltip:
      'Detailed analysis (400-700 words). Comprehensive breakdown with nuanced insights and actionable recommendations. Best for complex topics.',
    hint: 'Detailed analysis (400-700 words). Comprehensive breakdown with nuanced insights and actionable recommendations.',
  },
  {
    value: 'iterative',
    label: 'Iterative (2.5x)',
    tooltip:
      'Thorough synthesis (600-900 words). In-depth analysis with extensive detail, multiple perspectives, and comprehensive next steps. Best for critical decisions.',
    hint: 'Thorough synthesis (600-900 words). In-depth analysis with extensive detail, multiple perspectives, and comprehensive next steps.',
  },
];

export const SYNTHESIS_MODES: Option[] = [
  {
    value: 'lumora',
    label: 'Lumora',
    tooltip:
      'Synthesis runs through the Lumora mantle — your keystones, identity, and accumulated context shape the perspective. The synthesizer references what it knows about you when interpreting the model responses.',
    hint: 'Synthesis wears the Lumora mantle — your keystones and identity shape the perspective on the deliberation.',
  },
  {
    value: 'neutral',
    label: 'Neutral',
    tooltip:
      'Generic synthesis with no user-identity context. Just summarizes what the models said. Useful when you want a baseline read uncolored by accumulated context.',
    hint: 'Generic synthesis. No user-identity context. Just summarizes what the models said.',
  },
];

export const TOOL_USE_NOTE =
  "Each model can call Kestrelbay's tools during its response — memory search, notebook reads, file inspection, web search. Answers stay grounded in your actual context instead of generalizing. Turn off only when you want a vibes-only baseline read.";
