import type { NodeFamily } from '../node-component.js';
import { FileContextBlockNode } from './blocks/file-context-block-node.js';
import { TextContextBlockNode } from './blocks/text-context-block-node.js';
import { ProfileContextNode } from './canonical/profile-context-node.js';
import { UserContextNode } from './canonical/user-context-node.js';
import { KeystoneNode } from './keystones/keystone-node.js';
import { ContextProfileNode } from './profile/context-profile-node.js';

/** What models are told besides the conversation: who the user is, and texts and files that the user gives them. */
export const CONTEXT_NODES: NodeFamily = {
  contextProfile: ContextProfileNode,
  profileContext: ProfileContextNode,
  userContext: UserContextNode,
  keystone: KeystoneNode,
  textContextBlock: TextContextBlockNode,
  fileContextBlock: FileContextBlockNode,
};
