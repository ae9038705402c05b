/*
 * Worker entry that hands `convert` to `serveConversion` when it is loaded.
 */
import { convert } from '../../conversion';
import { serveConversion } from './serve-conversion';

serveConversion(convert);
