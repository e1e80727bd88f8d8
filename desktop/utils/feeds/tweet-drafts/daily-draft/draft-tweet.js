// Managed from the Tweets screen: don't edit this task by hand, it is written anew whenever you save your profile there.
// When it runs, it reads your Tweets profile, asks Lumora for a draft in your voice
// and posts the draft to /api/tweet-drafts, where it waits for your review.

import { chooseSeedSource, describeSeed, pickSeed } from './pick-seed.js';
import { listOf, readProfile, readRecentTweets, readToneProfile, send, textOf } from './read-material.js';
import { writeSystemPrompt } from './system-prompt.js';
import { writeUserMessage } from './user-message.js';

export async function draftTweet({ isAskedFor = false } = {}) {
  const profile = await readProfile();
  if (!profile.enabled && !isAskedFor) {
    kestrelbay.log('Tweets profile is disabled — skipping.');
    return;
  }
  const recentTweets = await readRecentTweets();
  kestrelbay.log(`Dedup context: ${recentTweets.length} recent tweets`);
  const tone = profile.useToneProfile === true ? await readToneProfile() : null;
  const seed = await pickSeed(chooseSeedSource(profile));

  const reply = await send('/chat', 'Lumora chat failed', {
    messages: [
      { role: 'system', content: writeSystemPrompt(profile, recentTweets, tone) },
      { role: 'user', content: writeUserMessage(seed) },
    ],
    currentGraphId: null,
    currentProjectId: null,
    skipMemoryBundle: true,
    // The voice is to be the user's.
    skipLumoraIdentity: true,
    feature: 'tweet-drafter',
    // Nobody has said any of this, so it must not be remembered as a conversation.
    noMemoryCapture: true,
  });
  // Without an answer the chat explains itself in a text, which is no draft.
  if (reply.failed) throw new Error(`Lumora chat failed: ${reply.error || 'no model has answered'}`);
  const text = readAnswer(reply);
  if (!text) throw new Error('Lumora returned empty text');
  kestrelbay.log(`Generated ${text.length}-char draft: ${text}`);

  await send('/tweet-drafts', 'Save draft failed', {
    text,
    source: isAskedFor ? 'on request' : 'scheduled-task',
    model: reply.modelUsed || reply.model || null,
    threadId: 'tweet-drafts-lumora',
    metadata: describeSeed(seed),
  });
  kestrelbay.log('Draft saved. Review at Content → Tweets.');
}

function readAnswer(reply) {
  const answer = listOf(reply.processedTurns).find(({ type }) => type === 'assistantText');
  const text = textOf(answer?.content || reply.response || reply.content);
  return ['"', "'"].some((quote) => isQuoted(text, quote)) ? text.slice(1, -1).trim() : text;
}

/** Whether the marks stand around the whole tweet. Around a quotation at its beginning and one at its end, they belong to it. */
function isQuoted(text, quote) {
  if (!text.startsWith(quote) || !text.endsWith(quote)) return false;
  const inner = text.slice(1, -1).replaceAll(/(?<=\p{L})'(?=\p{L})/gu, '');
  const next = inner.indexOf(quote);
  // Behind a word, it ends the quotation.
  return next < 0 || !/\S/.test(inner.charAt(next - 1));
}
