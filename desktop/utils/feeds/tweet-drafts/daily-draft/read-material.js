/** Null for an answer that is no success. */
export async function read(path) {
  const response = await fetch(addressOf(path));
  return response.ok ? response.json() : null;
}

export async function send(path, failure, body) {
  const response = await fetch(addressOf(path), {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  if (!response.ok) throw new Error(`${failure}: HTTP ${response.status}`);
  return response.json();
}

function addressOf(path) {
  return `http://127.0.0.1:${process.env.PORT || '8765'}/api${path}`;
}

export async function readProfile() {
  const response = await fetch(addressOf('/tweet-drafts/profile'));
  if (!response.ok) throw new Error(`Failed to load Tweets profile: HTTP ${response.status}`);
  return (await response.json()).profile ?? {};
}

/** What is missing makes a poorer draft, not a failed one. */
export async function readIfPossible(failure, work) {
  try {
    return await work();
  } catch (error) {
    kestrelbay.log(`${failure}: ${error.message}`);
    return null;
  }
}

/** New drafts are not to repeat them. */
export async function readRecentTweets() {
  const posted = await readIfPossible('Posted-history fetch failed', () => read('/tweet-drafts/posted'));
  const pending = await readIfPossible('Pending-drafts fetch failed', () => read('/tweet-drafts'));
  const tweets = [...listOf(posted?.posted).slice(0, 100), ...listOf(pending?.drafts).slice(0, 20)];
  return tweets.map(({ text }) => textOf(text)).filter(Boolean);
}

export async function readToneProfile() {
  const answer = await readIfPossible('Tone profile fetch failed', () => read('/tweet-drafts/tone-profile'));
  const { profile, sampleSize } = answer?.toneProfile ?? {};
  if (!profile) return null;
  kestrelbay.log(`Tone profile loaded (sample=${sampleSize || '?'})`);
  return profile;
}

export function textOf(value) {
  return typeof value === 'string' ? value.trim() : '';
}

export function listOf(value) {
  return Array.isArray(value) ? value : [];
}

/** Models write a single text where a list is expected. */
export function textsOf(value) {
  return (Array.isArray(value) ? value : [value]).map(textOf).filter(Boolean);
}

/** Half a character, which a cut through an emoji leaves behind, would have providers refuse the request. */
export function cutText(text, length) {
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
}

/** Without web addresses: a draft is not to hold any. */
export function cleanText(value) {
  return textOf(value)
    .replace(/https?:\/\/\S+/gi, '')
    .replace(/\s+/g, ' ')
    .trim();
}
