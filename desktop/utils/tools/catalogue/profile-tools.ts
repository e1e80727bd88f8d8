/*
 * Gives a model the tools to read, fill, describe, update and empty the user's profile. The tools
 * that change it carry a needsYes that words a question for the user, and a run that does the work
 * through a store made from the call. An interview takes two calls: profile-questions hands out
 * questions with their ids, and profile-guided-apply takes the answers under the same ids. That
 * second tool can start a profile from nothing; the other tools that write need a stored one,
 * which hasProfile looks for beforehand and orNoProfile insists on afterwards. Reset takes an
 * absent profile as no failure.
 */
import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { ANSWER_FIELDS } from '../../profile/guided-profile/answer-fields.js';
import { applyGuidedAnswers } from '../../profile/guided-profile/apply-answers.js';
import { finalizeProfile } from '../../profile/guided-profile/finalize-profile.js';
import { GUIDED_QUESTIONS } from '../../profile/guided-profile/guided-questions.js';
import { createProfileStore } from '../../profile/profile-store/profile-store.js';
import { archiveSummaries } from '../../profile/profile-summary/identity-entries.js';
import { readTexts, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall, ToolServices } from './built-in-tool.js';
import { choice, describeParameters, text, texts } from './parameters.js';

/**
 * For a read, an absent profile is an answer, so profile-get returns this beside a null profile.
 * For a change it is an error, and orNoProfile throws it.
 */
const NO_PROFILE = 'No canonical profile saved yet';
/**
 * The upper end of what the parameter's description asks for. storeSummary cuts a longer list
 * here, so the first ten facts stay.
 */
const MAX_BULLETS = 10;
const IN_EVERY_CHAT =
  'Your profile goes into every later conversation. What it says now stays among its earlier versions.';

/** In the order of an interview. The screen with the questions leaves out two that are easier to talk about. */
const INTERVIEW: readonly { id: string; prompt?: string; tags?: string[] }[] = [
  { id: 'name' },
  { id: 'profession' },
  { id: 'primary_focus' },
  { id: 'values' },
  { id: 'working_notes' },
  { id: 'comm_examples', prompt: '2-3 phrases that you often use', tags: ['communication'] },
  { id: 'domains' },
  { id: 'tools' },
  { id: 'workflows', prompt: 'Workflows that you rely on', tags: ['tools'] },
  { id: 'tools_notes' },
];

/**
 * A bare object type: the names of the fields stand in the description alone, so this schema turns
 * down no other name.
 */
const anything = (description: string) => ({ type: 'object', description });

export const profileTools: BuiltInTool[] = [
  {
    name: 'profile-get',
    description: "Reads the user's profile.",
    parameters: describeParameters({}),
    needsYes: false,
    // The store hands over text, so it is parsed here. Stored text that is not JSON makes the call
    // fail and does not count as an absent profile.
    async run(_args, call) {
      const stored = await createProfileStore(call).readText();
      return stored === null ? { profile: null, message: NO_PROFILE } : { profile: JSON.parse(stored) };
    },
  },
  {
    name: 'profile-questions',
    description: "Lists the questions of an interview that fills the user's profile.",
    parameters: describeParameters({}),
    needsYes: false,
    run: () => ({ questions: INTERVIEW.map(describeQuestion) }),
  },
  {
    name: 'profile-guided-apply',
    description:
      "Puts the user's interview answers into their profile. Each replaces what stood there: give lists whole, with ';' between items.",
    parameters: describeParameters(
      {
        answers: {
          type: 'array',
          items: describeParameters({ id: choice(Object.keys(ANSWER_FIELDS)), text: text() }, ['id', 'text']),
        },
      },
      ['answers'],
    ),
    // There is no hasWork on this tool, because applyAnswers can begin a profile where none is
    // stored. readAnswers throws on malformed answers, so no question is worded from them.
    needsYes: (args) => askAboutProfile(readAnswers(args).map(({ id, text }) => [id, text])),
    run: applyAnswers,
  },
  {
    name: 'profile-set-summaries',
    description: "Stores a portrait of the user that you have written from their profile's fields.",
    parameters: describeParameters(
      {
        ai_generated_summary: text('6 to 9 sentences in the third person'),
        bullets: texts('6 to 10 short facts'),
      },
      ['ai_generated_summary'],
    ),
    hasWork: hasProfile,
    // The names become the titles of the lines: short_facts is shown as "Short facts".
    needsYes: (args) =>
      askAboutProfile([
        ['portrait', requireText(args, 'ai_generated_summary')],
        ['short_facts', readTexts(args, 'bullets')],
      ]),
    run: storeSummary,
  },
  {
    name: 'profile-finalize',
    description: "Has a model write a new portrait of the user from their profile's fields, and stores it.",
    parameters: describeParameters({}),
    hasWork: hasProfile,
    // The portrait does not exist yet when this is asked, so the question can only describe the
    // act. profile-set-summaries can show the words themselves.
    needsYes: () => ({
      title: 'Have a new portrait of you written?',
      message: `A model writes it from your profile. ${IN_EVERY_CHAT}`,
      confirmLabel: 'Write it',
    }),
    // finalizeProfile gets all of the call with a profile store added. An empty result from it
    // becomes the error for an absent profile.
    run: async (_args, call) =>
      orNoProfile(await finalizeProfile({ ...call, profileStore: createProfileStore(call) })),
  },
  {
    name: 'profile-checkin',
    description:
      'Notes what the user says of their present situation, and of how they want to be helped. The rest stays as it is.',
    parameters: describeParameters({
      dynamic_context: anything(
        'today_focus, deadline, recent_win; current_blockers, next_milestones and learning_now as lists; work_mode: focus, explore or ship',
      ),
      interaction_preferences: anything(
        'response_style, format_pref, autonomy_level, uncertainty_handling, debugging_style, tone, feedback_channel; humor_ok as true or false; pet_peeves as a list',
      ),
    }),
    hasWork: hasProfile,
    // Both groups are laid into one list of lines. If neither holds a field, the list is empty and
    // no question is worded; checkIn then throws on the same arguments.
    needsYes: ({ dynamic_context, interaction_preferences }) =>
      askAboutProfile(Object.entries({ ...recordOf(dynamic_context), ...recordOf(interaction_preferences) })),
    run: checkIn,
  },
  {
    name: 'profile-reset',
    description:
      "Empties the user's profile, for an interview from the beginning. Call it only when the user has asked to start over. The old profile stays among its earlier versions.",
    parameters: describeParameters({}),
    hasWork: hasProfile,
    needsYes: () => ({
      title: 'Empty your profile?',
      message:
        'All that it says of you is taken out, for an interview from the beginning. It stays among the earlier versions.',
      confirmLabel: 'Empty it',
      isDestructive: true,
    }),
    async run(_args, call) {
      // A falsy result is no failure: the summaries are archived all the same, and the model gets
      // success together with wasEmpty.
      const hadProfile = await createProfileStore(call).reset();
      // They would be told in place of the portrait.
      await archiveSummaries(call.memoryManager);
      return { success: true, wasEmpty: !hadProfile };
    },
  },
];

/**
 * Compares with null and does not parse, so even an empty or broken text counts as a stored
 * profile.
 */
async function hasProfile(services: ToolServices): Promise<boolean> {
  return (await createProfileStore(services).readText()) !== null;
}

/**
 * What INTERVIEW says itself is spread last and so wins over GUIDED_QUESTIONS. An id that is not
 * found there adds nothing, which is why such an entry has to bring its own prompt. Each id in
 * INTERVIEW must also be a key of ANSWER_FIELDS, or reading its path throws.
 */
function describeQuestion({ id, ...own }: (typeof INTERVIEW)[number]) {
  const { prompt, tags } = { ...GUIDED_QUESTIONS.find((question) => question.id === id), ...own };
  return { id, prompt, target: ANSWER_FIELDS[id]!.path, tags };
}

/**
 * Words the question for answers, portraits and check-ins alike, one line for each field. Without
 * any field it gives null, which stands for no question.
 */
function askAboutProfile(given: [name: string, value: unknown][]): ConsentQuestion | null {
  if (given.length === 0) return null;
  const lines = given.map(([name, value]) => {
    // Only the first letter is raised and underscores become spaces: today_focus turns into "Today
    // focus".
    const title = name.charAt(0).toUpperCase() + name.slice(1).replaceAll('_', ' ');
    // A single value and a list take the same way: "x" gives "x", and ["a", "b"] gives "a; b". An
    // empty text or list shows as "nothing", so the user can see that the field would be emptied.
    return `${title}: ${[value].flat().map(String).join('; ') || 'nothing'}`;
  });
  return {
    title: 'Put this into your profile?',
    message: `${lines.join('\n')}\n\n${IN_EVERY_CHAT}`,
    confirmLabel: 'Put it in',
  };
}

/**
 * Runs once for the question and once for the change, so both see the answers in the same form. A
 * single bad answer turns down the whole call before anything is stored.
 */
function readAnswers(args: JsonRecord): { id: string; text: string }[] {
  const answers = listOf(args.answers)
    .map(recordOf)
    // Models like to send a list where the answer is one.
    .map((answer) => ({ id: textOf(answer.id), texts: [answer.text].flat() }));
  // Looks at own keys only, so an id such as "toString" is not taken for a field. An empty list
  // has no unknown id, hence the separate check of the length.
  const unknown = answers.find(({ id }) => !Object.hasOwn(ANSWER_FIELDS, id));
  if (unknown || answers.length === 0) {
    throw new Error(`answers needs an id for each, one of ${Object.keys(ANSWER_FIELDS).join(', ')}`);
  }
  // A missing one would empty its field.
  if (answers.some(({ texts }) => texts.some((text) => !['string', 'number'].includes(typeof text)))) {
    throw new Error('answers needs a text for each; an empty one empties the field');
  }
  // The parts of a list end up on lines of their own, and numbers become text. An empty list
  // passes the check above and gives an empty text.
  return answers.map(({ id, texts }) => ({ id, text: texts.join('\n') }));
}

async function applyAnswers(args: JsonRecord, call: ToolCall) {
  const answers = readAnswers(args);
  // Taken once, before the store is asked, so that all answers of one call share the same time.
  const now = new Date().toISOString();
  // With nothing stored, the change begins from a record that holds only a version. storeSummary
  // names 'model' as the author instead, because there the model has written the words.
  const profile = await createProfileStore(call).changeProfile(
    // Who has said yes to it.
    'user',
    (stored) => applyGuidedAnswers(stored ?? { version: '1.0' }, answers, now),
    { keepsOthers: true },
  );
  return { success: true, kestrelbAY_profile: profile };
}

async function storeSummary(args: JsonRecord, call: ToolCall) {
  const markdown = requireText(args, 'ai_generated_summary').trim();
  const bullets = readTexts(args, 'bullets').slice(0, MAX_BULLETS);
  // A null profile is handed back as it is, so a portrait alone does not start a profile. The
  // spreads keep the other fields of the profile and of core_profile, while ai_summary is replaced
  // whole, earlier bullets included.
  const profile = await createProfileStore(call).changeProfile(
    'model',
    (stored) =>
      stored && {
        ...stored,
        core_profile: { ...recordOf(stored.core_profile), ai_summary: { markdown, bullets } },
      },
  );
  return orNoProfile(profile && { success: true });
}

async function checkIn({ dynamic_context, interaction_preferences }: JsonRecord, call: ToolCall) {
  const given = {
    dynamic_context: recordOf(dynamic_context),
    interaction_preferences: recordOf(interaction_preferences),
  };
  // The store takes a check-in without any answer for a wish to clear the last one.
  if (Object.values(given).every((answers) => Object.keys(answers).length === 0)) {
    throw new Error('dynamic_context or interaction_preferences is required');
  }
  // One filled group is enough to get here; the other then goes along as an empty record.
  const profile = await createProfileStore(call).checkIn(given);
  return orNoProfile(profile && { success: true, kestrelbAY_profile: profile });
}

/**
 * Takes null out of the type for the caller. It tests for any falsy value, which suits the objects
 * passed here but would also turn down 0 or an empty text.
 */
function orNoProfile<T>(result: T | null): T {
  if (!result) throw new Error(NO_PROFILE);
  return result;
}
