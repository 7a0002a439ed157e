/*
 * Keeps the fish and objects on screen in step with the server's pushes. OnFishDataPush updates or
 * creates the fish it is sent and then removes the deleted ones; OnPropDataPush works alike, but
 * leaves known objects as they are. FishDict and propDict, keyed by server ID, decide what counts
 * as known. The create methods only build objects and leave it to the push handlers to register
 * them, while the destroy methods also take them out of the dictionaries.
 */
using DefProto;
using Fish = DefProto.FishIO.Types.Fish;
using Owner = DefProto.FishIO.Types.OwnerType;
using Props = DefProto.FishIO.Types.Props;

namespace Client;

/// <summary>Creates and removes the fish and other objects in the arena.</summary>
public sealed partial class SubGameFishIO
{
    private const int EffectTime = 5000;
    private const float Loudness = 0.8f;

    private readonly Dictionary<long, Pickable> propDict = [];

    /// <summary>All living fish by their ID.</summary>
    public Dictionary<long, FishBase> FishDict { get; } = [];

    public FishBase? CreateFish(Fish data)
    {
        var made = new SceneObject($"Fish_{data.PlayerType}_{data.Id}");
        made.SetParent(fishRoot);
        var body = made.Add<Body>();
        (body.HasGravity, body.IsKinematic) = (false, true);
        made.Add<StepSmoothing>().Jump = 4;
        FishBase? fish = data.PlayerType switch
        {
            Owner.Pboss => made.Add<FishBoss>(),
            Owner.Pnpc => made.Add<FishNpc>(),
            Owner.Pplayer => data.IsAi ? made.Add<FishAIPlayer>() : made.Add<FishPlayer>(),
            _ => null,
        };
        // The scene object already exists at this point, so an unknown owner type would otherwise
        // leave an empty one under fishRoot.
        if (fish is null) made.Destroy();
        fish?.Init(data);
        return fish;
    }

    /// <summary>
    /// withEffect decides only about the separate death effect; the fish fades out either way. It
    /// leaves FishDict at once, so later pushes no longer update it while it fades.
    /// </summary>
    public void DestroyFish(FishBase? fish, bool withEffect)
    {
        if (fish is null) return;
        if (withEffect) ShowDeathEffect(fish);
        EventDispatcher.Instance.DispatchEvent(EventType.FishIOFishDeath, fish.fishData);
        FishDict.Remove(fish.fishData.Id);
        fish.Clear(true);
    }

    public Pickable? CreatePickable(Props? data)
    {
        if (data is null) return null;
        var made = new SceneObject($"Pickable_{data.Id}_{data.Type}");
        made.SetParent(propRoot);
        var prop = made.Add<Pickable>();
        prop.Init(data);
        return prop;
    }

    /// <summary>
    /// Accepts null because an object can be gone before the server deletes it: Pickable calls this
    /// itself once its time is up, and the later lookup in propDict then finds nothing.
    /// </summary>
    public void DestroyProp(Pickable? prop)
    {
        if (prop is null) return;
        Util.DestroySceneObject(prop);
        propDict.Remove(prop.Id);
    }

    /// <summary>
    /// Dead fish that are still fading have already left FishDict and aren't reached here; they
    /// destroy themselves on FishIOGameStart.
    /// </summary>
    public void ClearGame()
    {
        foreach (var fish in FishDict.Values) fish.Clear(false);
        FishDict.Clear();
        foreach (var prop in propDict.Values) Util.DestroySceneObject(prop);
        propDict.Clear();
    }

    private void OnFishDataPush(SCFishIOFishPush? data)
    {
        if (data is null) return;
        foreach (var (id, record) in data.Fishes)
        {
            if (FishDict.TryGetValue(id, out var known)) known.UpdateData(record);
            else if (CreateFish(record) is { } made) Welcome(made, record);
        }
        foreach (var gone in data.DeletedFishes)
        {
            if (FishDict.TryGetValue(gone.DeletedFishId, out var dead)) DestroyFish(dead, true);
            // TargetId is compared with a player's UID, whereas DeletedFishId is a key of
            // FishDict. The report and the kill event go out even if the fish wasn't known here.
            if (gone.TargetId == OwnUid) ReportOwnDeath(gone);
            EventDispatcher.Instance.DispatchEvent(EventType.FishIOKillEvent, gone.AttackerId, gone.TargetId);
        }
    }

    private void Welcome(FishBase newFish, Fish serverData)
    {
        FishDict[serverData.Id] = newFish;
        newFish.Transform.Position = new Vector3(serverData.Position?.X ?? 0, serverData.Position?.Y ?? 0, 0);
        newFish.Transform.Rotation = Angle.ToRotation(0, 0, serverData.Rotation);
        // If the AI steers this player's fish, it is a FishAIPlayer, so the cast gives null and
        // SelfFish is empty.
        if (serverData.PlayerId == OwnUid) SelfFish = newFish as FishPlayer;
        // A PlayerId of 0 would match currentFollowUid while that still has its initial 0, and the
        // camera would go to such a fish.
        if (serverData.PlayerId != 0 && serverData.PlayerId == currentFollowUid) cameraFollower?.reference = newFish.Object;
    }

    private static void ShowDeathEffect(FishBase fish)
    {
        if (ResourceManager.Instance.LoadSceneObject(Folder + "Death.prefab") is { } effect)
        {
            effect.Transform.Position = fish.Transform.Position;
            effect.Transform.LocalScale = new Vector3(fish.fishData.FishScale);
            effect.DestroyAfter(EffectTime);
        }
        if (fish.fishData.PlayerId != OwnUid) return;
        PlatformCompatManager.Instance.Vibrate(3);
        SoundManager.Instance.PlayEffectMusic(KillFishAudioPath, volume: Loudness);
    }

    private static void ReportOwnDeath(SCFishIOFishPush.Types.DeletedFish death) =>
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_TRACK, new Dictionary<string, string>
        {
            ["track_name"] = "fishio_dead",
            ["param1"] = death.AttackerFishType switch
            {
                Owner.Pplayer => death.AttackerIsAi ? "ai" : "player",
                Owner.Pnpc => "npc",
                Owner.Pboss => "boss",
                _ => "",
            },
            ["param2"] = FormTeamDataManager.Instance.GameUid.ToString(),
        });

    private void OnPropDataPush(SCFishIOPropPush? data)
    {
        if (data is null) return;
        foreach (var prop in data.Props)
            if (!propDict.ContainsKey(prop.Id) && CreatePickable(prop) is { } made) propDict[prop.Id] = made;
        // Runs after the additions, so an ID in both lists ends up removed.
        foreach (var id in data.DeletedPropId) DestroyProp(propDict.GetValueOrDefault(id));
    }
}
