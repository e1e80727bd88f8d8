/*
 * Turns damage found while reading files into notices for the user. It registers two listeners,
 * one for files set aside as damaged and one for memory files that cannot be read, and both add
 * notices of the same type to the store. Nothing is told before `announceDamage` has been called.
 */
import { basename, dirname } from 'node:path';
import { onSetAside } from '#base/files/set-aside.js';
import { DAMAGE_NOTICE } from '#shared/jobs/notifications.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { NotificationStore } from './notification-store.js';

/** What a person calls the files whose loss they would notice, by their names or their folder's. */
const CONTENTS: Record<string, string> = {
  'projects_index.json': 'Your list of projects',
  'settings.json': 'Your settings with the provider keys',
  'keystone_index.json': 'Your keystones',
  'todos.json': 'Your to-dos',
  'ideas.json': 'Your ideas',
  bios: 'One of your bios',
  pieces: 'One of your pieces of writing',
  'pages.json': 'The list of your notebook pages',
  'domains.json': 'The list of your notebook folders',
  'kestrelbAY-profile.json': 'Your profile',
  'documents_index.json': 'The list of your documents',
  'interests.json': 'Your interests',
  'scheduled-tasks.json': 'Your scheduled tasks',
  'global-chats': 'One of your chats with Lumora',
};

type Services = { notificationStore: NotificationStore; memoryManager: MemoryManager };

/** Tells the user which of their files could not be read, and where they lie. */
export function announceDamage({ notificationStore, memoryManager }: Services): void {
  const tell = (title: string, message: string) =>
    notificationStore.addNotification({ type: DAMAGE_NOTICE, title, message });

  onSetAside(({ path, keptPath, isRescued }) => {
    // The file's own name goes before its folder's. For `bios/ada.json` the first is not listed,
    // so the folder gives "One of your bios"; where neither is listed, it reads "The file
    // ada.json".
    const names = [basename(path), basename(dirname(path))];
    const content = names.flatMap((name) => ownValue(CONTENTS, name) ?? [])[0] ?? `The file ${names[0]}`;
    // Equal paths mean that the file still lies where it was, so the title must not say it was
    // moved.
    const title = keptPath === path ? 'A file is damaged' : 'A damaged file was set aside';
    // Both messages end with the path and nothing after it, so that it can be copied or cut out
    // whole.
    tell(
      title,
      isRescued
        ? `${content} could not be read in full. What is left is in use, and the damaged file lies at ${keptPath}`
        : `${content} could not be read. What is left lies at ${keptPath}`,
    );
  });
  memoryManager.onUnreadableFile((path) =>
    tell(
      'Some memories cannot be read',
      `All others are searched, and new ones are kept. The trouble is with ${path}`,
    ),
  );
}
