/** How the user wants to be called, and what they do. Empty texts until they have said so. */
export type UserIdentity = { name: string; profession: string };

/** What `GET /api/active-profile` answers: whose data the interface shows. */
export type ActiveProfile = { id: string; name: string; type: 'human' | 'ai'; userDataRoot: string };
