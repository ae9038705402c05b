import { convertDebugRecording } from '../../conversion/page-side';
import { serveWorker } from '../../core/workers';

serveWorker(convertDebugRecording);
