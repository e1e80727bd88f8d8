/*
 * Pins down which tags suggestTags gives and in which order, since toEqual compares the lists
 * place by place.
 */
import { expect, test } from 'vitest';
import { suggestTags } from './tag-heuristics.js';

const daysAgo = (days: number) => new Date(Date.now() - days * 24 * 60 * 60 * 1000).toISOString();

// Near misses count here: "how does" is not "how do", "tasks" fails the whole-word rule for
// "task", and 100 and 1000 characters lie just outside the two length tags.
test.each([
  ['How do I fix this bug?', ['troubleshooting', 'brief', 'question']],
  ['I realized the deployment failed', ['deployment', 'insight', 'brief', 'problem']],
  ['how does it work', ['brief']],
  ['what now', ['brief', 'question']],
  ['notes.veskctx', ['kestrelbay', 'brief']],
  ['tasks and ideas of memory  managers', ['memory-system', 'brief']],
  ['AI-driven, not ai_model, with node.js and three.js', ['metaverse', 'ai', 'frontend', 'brief']],
  ['x'.repeat(100), []],
  ['x'.repeat(1000), []],
  ['x'.repeat(1001), ['long-form']],
])('%j suggests %j', (text, tags) => {
  expect(suggestTags(text)).toEqual(tags);
});

// The word rule and the type both give "idea", yet the tag stands once. A time in the future has a
// negative age, which is below the three limits.
test.each([
  [{ type: 'idea', content: 'an idea for the roadmap' }, ['idea', 'brief']],
  [{ type: 'Journal_Entry', content: 'x', timestamp: 'last week' }, ['brief', 'journal_entry']],
  [{ type: 'a', content: '', timestamp: daysAgo(2) }, ['brief', 'this-week', 'this-month', 'a']],
  [{ type: 'a', content: '', timestamp: daysAgo(-1) }, ['brief', 'recent', 'this-week', 'this-month', 'a']],
])('a memory also tells by its type and age: %j', (entry, tags) => {
  expect(suggestTags(entry)).toEqual(tags);
});
