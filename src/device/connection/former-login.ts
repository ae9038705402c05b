import { deleteDB, openDB } from 'idb';
import type { LoginCredentials } from '../types';

// Earlier versions saved the login with the connection settings: first as plain text, then encrypted with a key
// that is in the browser's profile folder, readable for everyone with access to that folder.

const DATABASE = 'korvel-talvane-keys';
const STORE = 'keys';
const KEY_NAME = 'login';
const IV_LENGTH = 12;

interface ProtectedText {
  /** Initialization vector and cipher text, in base 64. */
  protected: string;
}

export type FormerLogin = { [Field in keyof LoginCredentials]?: ProtectedText | string };

export async function readFormerLogin(saved: FormerLogin): Promise<Partial<LoginCredentials>> {
  const login: Partial<LoginCredentials> = {};
  for (const field of ['username', 'password'] as const) {
    const value = saved[field];
    if (value !== undefined) login[field] = typeof value === 'string' ? value : await unprotectText(value);
  }
  return login;
}

export function deleteFormerKey(): Promise<void> {
  return deleteDB(DATABASE);
}

async function unprotectText({ protected: text }: ProtectedText): Promise<string> {
  const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
  const algorithm = { name: 'AES-GCM', iv: bytes.subarray(0, IV_LENGTH) };
  const plain = await crypto.subtle.decrypt(algorithm, await readKey(), bytes.subarray(IV_LENGTH));
  return new TextDecoder().decode(plain);
}

async function readKey(): Promise<CryptoKey> {
  const database = await openDB(DATABASE, 1, { upgrade: (created) => void created.createObjectStore(STORE) });
  try {
    return (await database.get(STORE, KEY_NAME)) as CryptoKey;
  } finally {
    database.close();
  }
}
