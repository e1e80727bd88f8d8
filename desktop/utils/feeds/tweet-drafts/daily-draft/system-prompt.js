/*
 * Builds the system text for one tweet from the profile, the recent tweets and an optional tone
 * profile. Fields pass through helpers that turn missing or wrongly typed values into empty ones,
 * and empty parts are then left out together with their headings. The tone comes late on purpose,
 * with only the answer format behind it.
 */
import { textOf, textsOf } from './read-material.js';

export function writeSystemPrompt(profile, recentTweets, tone) {
  const handle = textOf(profile.handle);
  const account = textOf(profile.displayName) || handle || 'this account';
  // The day follows the time zone of the machine, and is written in English whatever its language.
  const today = new Date().toLocaleDateString('en-US', {
    weekday: 'long',
    month: 'long',
    day: 'numeric',
    year: 'numeric',
  });
  const bio = textOf(profile.bio);
  const voice = textOf(profile.voicePrompt);
  const samples = textsOf(profile.voiceSamples);
  const offLimits = textsOf(profile.offLimits).join(', ');
  return [
    `You are writing a single tweet for ${account}${handle ? ` (${handle})` : ''} on Twitter/X.`,
    `Today is ${today}. Write from today's perspective, and anchor any mention of today, the present moment or current events to this date.`,
    ...(bio ? ['', `About the account: ${bio}`] : []),
    ...(voice ? ['', `Voice and tone: ${voice}`] : []),
    ...(samples.length > 0 ? ['', 'Match the voice of these example tweets:', ...numberLines(samples)] : []),
    ...(offLimits ? ['', `Never write about: ${offLimits}`] : []),
    '',
    'Constraints:',
    '- At most 280 characters. Aim at 200 to 260.',
    '- One tweet only: no threads, no numbered lists, no leading dashes.',
    '- No quotation marks around the tweet.',
    '- No hashtags, unless one genuinely belongs.',
    '- No emoji, unless rare and load-bearing.',
    '- Do not repeat the themes of the recent tweets below.',
    '',
    'Recent tweets, whose themes must not be echoed:',
    ...(recentTweets.length > 0 ? numberLines(recentTweets) : ['(none yet — this is the first one)']),
    // Right above the end, where it outweighs what stands before.
    ...(tone ? describeTone(tone) : []),
    '',
    'Answer with the text of the tweet only: no preamble, no commentary.',
  ].join('\n');
}

function numberLines(texts) {
  return texts.map((text, index) => `${index + 1}. ${text}`);
}

/** A model has written the profile, so anything may be missing. */
function describeTone(tone) {
  const words = tone.vocabulary ?? {};
  const summary = textOf(tone.summary);
  // Pairs of an instruction and its value; those with an empty value are filtered out, so a
  // missing vocabulary drops three of them. A formality of "casual" becomes "- Write in this
  // register: CASUAL". The slices keep long lists from swelling the prompt.
  const directives = [
    ['Write in this register', textOf(tone.formality).toUpperCase()],
    ['Speak in this grammatical person', textOf(tone.person).toUpperCase()],
    ['Sound', textsOf(tone.tone_descriptors).join(', ')],
    ['Write sentences in this style', textOf(tone.sentence_style)],
    ['Draw from the common vocabulary of the author', textsOf(words.common_words).slice(0, 20).join(', ')],
    ['Weave in their distinctive phrasings', textsOf(words.distinctive_phrases).slice(0, 10).join(' | ')],
    ['Never use these words', textsOf(words.avoid).join(', ')],
    ['Adopt these structural habits', listHabits(textsOf(tone.structural_patterns).slice(0, 8))],
    ['Capture these notable characteristics', listHabits(textsOf(tone.notable_characteristics).slice(0, 6))],
  ].filter(([, value]) => value);
  // Lists of habits begin with a line break, so they get no space behind the colon.
  return [
    '',
    "ADOPT THIS VOICE. The following signals were analyzed from this author's actual tweets. They are the binding voice anchor and override any default Twitter/X style that conflicts with them.",
    ...(summary ? ['', summary] : []),
    ...(directives.length > 0 ? [''] : []),
    ...directives.map(([task, value]) => `- ${task}:${value.startsWith('\n') ? '' : ' '}${value}`),
  ];
}

/**
 * The break stands before each habit instead of between them. No habits give an empty string,
 * which the filter on the directives needs to see.
 */
function listHabits(habits) {
  return habits.map((habit) => `\n  · ${habit}`).join('');
}
