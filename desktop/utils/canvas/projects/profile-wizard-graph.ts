/**
 * Builds the starting canvas of an interview that fills in the user's profile, as plain data that
 * the caller has to store. The nodes form a single chain from the profile through the
 * instructions, a greeting and the first question to the input where the user answers.
 * `hasProfile` changes only the wording of that question; the instructions are the same in both
 * cases and have the model look for a profile itself.
 */
export const PROFILE_WIZARD_NAME = 'Profile Wizard';
export const PROFILE_WIZARD_DESCRIPTION = 'Conversational guided interview to build the user profile';

/**
 * Stands on the canvas as a finished reply, so the user sees a question before any model has been
 * called.
 */
const FIRST_QUESTION = 'To begin, what name should we use in your profile?';
/**
 * Offers the same choice as the start of the instructions, continue or start over, so the two
 * should be changed together.
 */
const FIRST_QUESTION_WITH_PROFILE =
  'It looks like you have an existing user profile already. Would you like to work from there or start over fresh?';

/** Only what stands upstream of the reply node reaches the model, so the edges are the interview's context. */
const INTERVIEW_INSTRUCTIONS = `You are running a guided interview that builds the user's profile.

Start:
- Call the tool profile-get to learn whether a canonical profile exists.
- If one with its core fields exists, ask whether to continue from it or to start over.
- To continue, call profile-questions and ask only for fields that are missing or have changed, one at a time.
- To start over, call profile-reset first.
- Without a profile, go straight to the questions.

Interview:
- Ask one short question at a time and prefer brief, conversational follow-ups.
- After answers, call profile-guided-apply with { "answers": [{ "id": "...", "text": "..." }] }.
- Stop when these are filled: core_profile.name, core_profile.profession, core_profile.primary_focus, values_and_priorities (3 to 5 entries), communication_style.examples (2 to 3) and working_patterns.notes.

Finish:
- Compose a portrait of the user in the third person, 6 to 9 sentences, and 6 to 10 bullets.
- Save both by calling profile-set-summaries with { "ai_generated_summary": "...", "bullets": ["..."] }.
- You may then offer a quick check-in of one screen (today_focus, blockers, milestones, work_mode and the like) and save it with profile-checkin.

Keep messages brief. Make real tool calls; never write out their JSON instead.`;

/** A canvas on which a conversation fills in the user's profile. */
export function buildProfileWizardGraph({ graphId, hasProfile }: { graphId: string; hasProfile: boolean }) {
  // The node ids are fixed, so they are unique only within one graph, and `graphId` has to tell
  // the graphs apart. The edges refer to nodes by these ids as plain strings: renaming a node
  // without its edges breaks the chain, and the input at its end loses what stood before the gap.
  return {
    id: graphId,
    name: PROFILE_WIZARD_NAME,
    description: PROFILE_WIZARD_DESCRIPTION,
    createdAt: new Date().toISOString(),
    viewport: { x: 0, y: 0, zoom: 1 },
    nodes: [
      createNode('profile-context-1', 'profileContext', [50, 50], {
        label: 'Profile Context',
        status: 'idle',
      }),
      createNode('intro-1', 'lumoraInput', [600, 50], {
        label: 'Guided User Profile Introduction (Start here)',
        prompt: INTERVIEW_INSTRUCTIONS,
      }),
      createNode('wizard-intro-1', 'lumoraResponse', [1120, 50], {
        label: '🧭 Profile Wizard',
        content: "Wizard started. I'll guide a short interview to build your profile.",
      }),
      createNode('wizard-q1-1', 'lumoraResponse', [1480, 210], {
        label: 'Lumora:',
        content: hasProfile ? FIRST_QUESTION_WITH_PROFILE : FIRST_QUESTION,
      }),
      createNode('chat-1', 'lumoraInput', [1300, 430], { label: 'Continue with Lumora' }),
    ],
    edges: [
      createEdge('profile-to-intro', 'profile-context-1', 'intro-1', { contextAware: true }),
      createEdge('intro-to-wizard-intro', 'intro-1', 'wizard-intro-1', { contextAware: true }),
      createEdge('wizard-intro-to-q1', 'wizard-intro-1', 'wizard-q1-1'),
      createEdge('q1-to-chat', 'wizard-q1-1', 'chat-1'),
    ],
  };
}

/**
 * The position comes as an [x, y] pair. The data may hold any string fields, so a misspelt key is
 * not caught by the compiler.
 */
function createNode(id: string, type: string, [x, y]: [x: number, y: number], data: Record<string, string>) {
  return { id, type, position: { x, y }, data };
}

/**
 * Without `data` the key is left out altogether instead of being set to undefined, as in the last
 * two edges of the chain.
 */
function createEdge(id: string, source: string, target: string, data?: { contextAware: boolean }) {
  return { id, source, target, type: 'smoothstep', ...(data && { data }) };
}
