import { Callout } from '#page/components/ui/callout.tsx';
import { withoutEnding } from '#page/lib/files/without-ending.ts';
import { UNSAVED_CLIP, type RecordingPlace } from '#page/lib/recording/kept-sound.ts';
import { focusRecordZone, RecordZone } from './record-zone.tsx';
import { TrimAudio } from './trim/trim-audio.tsx';
import { focusUploadZone, UploadZone } from './upload-zone.tsx';
import { useClipPick, type OnAccept } from './use-clip-pick.ts';

interface ReferenceSourcePickerProps {
  onAccept?: OnAccept;
  /** Why the backend can't use the last clip, until another one is picked. */
  refusal?: string | undefined;
  /** Where a recording waits until it is safe. */
  place?: RecordingPlace;
}

/**
 * The ways to a clip of one person: a file is dropped or chosen, or the microphone records. Of a film or a long recording
 * a part is chosen first. The clip speaks from then on, unless the caller wants it.
 */
export function ReferenceSourcePicker({ onAccept, refusal, place = UNSAVED_CLIP }: ReferenceSourcePickerProps) {
  const { take, takePart, long, forgetLong, problem } = useClipPick(onAccept, refusal);
  if (long)
    return (
      <TrimAudio
        src={long.file}
        name={withoutEnding(long.file.name)}
        hint={long.reason}
        saveError={problem ?? null}
        onSave={(part) => void takePart(part)}
        onCancel={() => {
          forgetLong();
          if (long.place) focusRecordZone();
          else focusUploadZone();
        }}
      />
    );
  return (
    <div className="@container grid gap-4">
      {problem && <Callout tone="error" title={problem} />}
      <div className="grid grid-cols-[minmax(0,1fr)] gap-4 @min-[28rem]:grid-cols-[repeat(2,minmax(0,1fr))]">
        <UploadZone onFile={(file) => void take(file)} />
        <RecordZone place={place} onFile={(file) => take(file, place)} />
      </div>
    </div>
  );
}
