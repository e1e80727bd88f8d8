import { expect, test } from 'vitest';
import { nameConversation, readConversationTitle } from './conversation-title.js';

test.each([
  ['boat_knots_of_1900', 'Boat knots of 1900'],
  ['What does __init__ do?', 'What does __init__ do?'],
  ['Is $x *y* z$ *always* even?', 'Is $x *y* z$ always even?'],
])('the conversation of the tag %j is called %j', (tag, name) => {
  expect(nameConversation(readConversationTitle({ tags: [`title:${tag}`] }))).toBe(name);
});
