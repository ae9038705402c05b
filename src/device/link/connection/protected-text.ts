import { openDB } from 'idb';

// Texts are encrypted with a key that lives in the browser's own key store: it can be used there, by this
// application only, and nobody can read it out.

const DATABASE = 'korvel-talvane-keys';
const STORE = 'keys';
const KEY_NAME = 'login';
const IV_LENGTH = 12;

export interface ProtectedText {
  /** Initialisation vector and cipher text, in base 64. */
  protected: string;
}

export function isProtectedText(value: unknown): value is ProtectedText {
  return typeof value === 'object' && value !== null && 'protected' in value;
}

async function getKey(): Promise<CryptoKey> {
  const database = await openDB(DATABASE, 1, { upgrade: (created) => void created.createObjectStore(STORE) });
  try {
    const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    // One transaction, so that two windows end up with the same key.
    const { store, done } = database.transaction(STORE, 'readwrite');
    const existing = (await store.get(KEY_NAME)) as CryptoKey | undefined;
    if (!existing) await store.put(fresh, KEY_NAME);
    await done;
    return existing ?? fresh;
  } finally {
    database.close();
  }
}

export async function protectText(text: string): Promise<ProtectedText> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH));
  const bytes = new TextEncoder().encode(text);
  const cipher = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await getKey(), bytes);
  return { protected: btoa(String.fromCharCode(...iv, ...new Uint8Array(cipher))) };
}

export async function unprotectText({ protected: text }: ProtectedText): Promise<string> {
  const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
  const iv = bytes.subarray(0, IV_LENGTH);
  const plain = await crypto.subtle.decrypt(
    { name: 'AES-GCM', iv },
    await getKey(),
    bytes.subarray(IV_LENGTH),
  );
  return new TextDecoder().decode(plain);
}
