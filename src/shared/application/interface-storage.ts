/** What `GET /api/interface-storage` answers: all that the interface keeps for the profile, by its keys in local storage. */
export type InterfaceStorage = { values: Record<string, string> };

/** The body of `POST /api/interface-storage`: null takes a value away. */
export type InterfaceStorageChange = { values: Record<string, string | null> };
