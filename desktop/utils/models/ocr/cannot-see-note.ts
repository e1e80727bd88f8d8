/** Ends the system text of a local model where the user has attached a picture that nobody can read for it. */
export const CANNOT_SEE_NOTE =
  "\n\n[The user attached an image, but local models in this app cannot see images — only text reaches you. If they ask about it, say plainly that you can't see images while running locally, and offer to work from a text description. Do not describe or guess the image's contents.]";
