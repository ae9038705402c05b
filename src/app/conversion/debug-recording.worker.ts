/*
 * Worker entry that hands `convertDebugRecording` to `serveConversion` when it is loaded.
 */
import { convertDebugRecording } from '../../conversion/page-side';
import { serveConversion } from './serve-conversion';

serveConversion(convertDebugRecording);
