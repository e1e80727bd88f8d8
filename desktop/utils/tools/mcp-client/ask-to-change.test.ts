import { expect, test } from 'vitest';
import { createYesAsker } from '../consent/ask-first.js';
import { knowingNamedPlaces } from '../consent/named-places.js';
import { createTestConsent } from '../consent/test-consent.js';
import { askToChange } from './ask-to-change.js';

test('a yes for the conversation holds for all tools of that server, and for no other', async () => {
  const userConsent = createTestConsent();
  userConsent.outcome = 'granted-for-conversation';
  const call = (server: string, name: string, conversationId: string) =>
    knowingNamedPlaces({ body: { conversationId }, isByUser: true }, () => {
      const tool = { name, annotations: { destructiveHint: true } };
      const needsYes = () => askToChange({ serverId: server, server, tool }, {});
      return createYesAsker(userConsent)({ needsYes }, {}, undefined);
    });
  await call('Browser', 'click', 'trip');
  await call('Browser', 'hover', 'trip');
  await call('Notes', 'delete', 'trip');
  await call('Browser', 'click', 'garden');
  expect(userConsent.asked.map(({ title }) => title)).toEqual([
    'Let “Browser” carry out “click”?',
    'Let “Notes” carry out “delete”?',
    'Let “Browser” carry out “click”?',
  ]);
});
