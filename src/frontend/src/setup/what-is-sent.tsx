import { useSettings } from '#lib/settings/settings.js';

/** By the settings as they are: those of an earlier computer may have come along. */
export function WhatIsSent() {
  const { data: settings } = useSettings();
  if (!settings) return null;
  return settings.crossConversationMemory.enabled === false
    ? 'What you ask a cloud model goes to its provider, with your keystones. No other memories are added, as you have switched recall off.'
    : 'What you ask a cloud model goes to its provider, with the memories that help to answer.';
}
