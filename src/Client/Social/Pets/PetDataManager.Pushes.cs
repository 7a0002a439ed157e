/*
 * Copies each pushed message into the manager's properties and then dispatches an event, so that
 * listeners can read the new state from the manager. OnPetHomeInfoPush handles the dog and its
 * home, and calls SetSubModelTypeState when the activity differs from the stored one. The adoption
 * and bath pushes have their own handlers. m_RecordMood carries the mood gained by walking from
 * one push to a later one.
 */
using DefProto;
using AdoptType = DefProto.PetHouse.Types.AdoptType;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>Stores the server's updates about the dog, and passes them on as events.</summary>
public sealed partial class PetDataManager
{
    private const double Unknown = -1;

    private double m_RecordMood = Unknown;

    public void OnPetHomeInfoPush(SCPetHouseInfoPush push)
    {
        // Read the old values before PetDogData is replaced. They show below whether the dog is
        // new and whether its mood has only now become full.
        var (feelBefore, dogBefore) = (PetDogData?.FeelValue ?? 0, PetDogData?.Aspect?.Id);
        PetDogData = push.Pet;
        PetHouseInfo = push;
        ChannelId = push.ChannelId;
        if (push.SubModel != m_SubModelType) SetSubModelTypeState(push);
        // A push without rates keeps the previous ones, which IsOneHour needs.
        StateConfig = push.StateConfig ?? StateConfig;
        LastUpdateTime = push.LastUpdate;
        if (push.Model == PetHouse.Types.PetModel.PmTraining) CurrentCommandType = push.CommandType;
        // If an update contains no phrases for commands, keep the old ones, unless the dog is new.
        if (push.Training.Count > 0 || push.Pet?.Aspect?.Id != dogBefore)
        {
            TrainingData = push.Training;
            EventDispatcher.Instance.DispatchEvent(EventType.PetDogTrainingMapUpdate);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.PetDogInfoUpdate);
        // Track only the step to full: 95 to 100 counts, 100 to 100 doesn't. Without an earlier
        // dog the old mood is 0.
        if (PetDogData is { FeelValue: FullFeel } && feelBefore != FullFeel) Track("pet_happy");
    }

    public void OnPetHomeAdoptPush(SCPetHouseAdoptPush push)
    {
        var events = EventDispatcher.Instance;
        switch (push.Type)
        {
            case AdoptType.AtPreview:
                CandidateDogModelDatas.Clear();
                CandidateDogModelDatas.AddRange(push.Pets);
                events.DispatchEvent(EventType.ReciveCandidateDog);
                break;
            // Ignore proposals that don't contain a dog.
            case AdoptType.AtOpenConfirm when push.Pets.Count > 0:
                WaitConfirmAdoptDog = push.Pets[0];
                events.DispatchEvent(EventType.ConfirmAdoptDog);
                break;
            // Return instead of break, so that an empty proposal doesn't replace the cached push
            // either.
            case AdoptType.AtOpenConfirm: return;
            case AdoptType.AtConfirm: events.DispatchEvent(EventType.CpConfirmAdoptDog, push.Agree); break;
            case AdoptType.AtName: events.DispatchEvent(EventType.CpConfirmDogName, push.Name); break;
            case AdoptType.AtCancel: events.DispatchEvent(EventType.AdoptDogCancel); break;
        }
        // This runs after the event, so a listener that switches NeedCacheAdoptPushInfo off also
        // stops this push from being stored.
        if (NeedCacheAdoptPushInfo) CacheAdoptPushInfo = push;
    }

    public void OnPetHouseBathePush(SCPetHouseBathePush? push)
    {
        if (push is null) return;
        PetHouseBathe = push;
        EventDispatcher.Instance.DispatchEvent(EventType.PetDogHouseBatheUpdate);
    }

    internal static void Track(string name) =>
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_TRACK, ("track_name", name));

    /// <summary>
    /// Updates the dog's current activity, such as a walk or a bath. <see cref="m_SubModelType"/> changes only after all listeners have
    /// been notified.
    /// </summary>
    private void SetSubModelTypeState(SCPetHouseInfoPush update)
    {
        if (update.WalkiesAddedFeel.TryGetValue(DataManager.Instance.uid, out var added))
        {
            var isBackHome = SceneMan.Instance.GetCurrentSceneType() == SceneType.PetHomeScene
                && m_SubModelType == SubModelType.SmtWalkies && update.SubModel != SubModelType.SmtWalkies;
            if (isBackHome)
            {
                // With a maximum of 30 and a recorded gain of 10, coming home with 30 shows the
                // satisfied text, and 20 shows the other. If 30 was already recorded, neither
                // appears.
                if (m_RecordMood != Unknown && m_RecordMood != GetMoodMax())
                    Util.ShowFlyText(added >= GetMoodMax() ? $"{DogName}好像很满足的样子！" : $"{DogName}似乎还想再遛一遛!");
                m_RecordMood = added;
            }
            // Away from a homecoming only the first gain is stored, and later pushes leave it
            // alone.
            if (m_RecordMood == Unknown) m_RecordMood = added;
        }
        // Set these two before the event, so that its listeners can read who started the change
        // and what came before.
        LastSubModeType = m_SubModelType;
        SubModelTriggerUid = update.SubModelUid;
        EventDispatcher.Instance.DispatchEvent(EventType.PetSubModelChange, update.SubModel);
        m_SubModelType = update.SubModel;
    }
}
