/*
 * Connects GameService to the rest of the client: server messages are copied into DataManager,
 * acted out in GameManager's world, passed to the voice and scene classes, or announced through
 * EventDispatcher. RegisterNetMessage attaches the handlers, and OnClear detaches them through
 * UnregisterNetMessage. The class has no state of its own, so the handlers depend on the
 * singletons they call. Joins, exits and scene updates are dropped while the scene is changing,
 * but the other handlers don't check for that.
 */
using DefProto;

namespace Client;

/// <summary>Passes messages from the server on to the classes that handle them.</summary>
public sealed class NetMessageSystem : Singleton<NetMessageSystem>, IOnClear
{
    public void Init() => RegisterNetMessage();

    /// <summary>
    /// Can be called again at each login. The listeners are added to a list and so have to be
    /// removed first, while the event properties are simply overwritten by assignment.
    /// </summary>
    public void RegisterNetMessage()
    {
        var service = GameService.Instance;
        service.debugInfo += "register,";
        // Remove the listeners of an earlier login. Otherwise, each message would be handled twice.
        RemoveListeners(service);
        service.AddListrenPlayerJoin(OnSCPlayerJoin);
        service.AddListrenPlayerExit(OnSCPlayerExit);
        service.AddListrenSceneUpdate(OnSCSceneUpdate);
        service.VoiceExitedEvent = channel => GuestVoiceManager.Instance.OnVoiceExited(channel);
        service.VoiceJoinedEvent = channel => GuestVoiceManager.Instance.OnVoiceJoined(channel);
        service.VoiceUpdateEvent = channel => GuestVoiceManager.Instance.OnVoiceUpdate(channel);
        service.TeamInfoEvent = push => DataManager.Instance.UpdateTeamInfos(push.Teams, push.AddTeams, push.DelTeams);
        service.GameUpateEvent = OnGameUpate;
        service.PlayerUpateEvent = OnPlayerUpate;
        service.InviteeTeamEvent = push =>
            EventDispatcher.Instance.DispatchEvent(EventType.ActivityInviteeTeam, push.TeamId, push.SrcPlayerId);
        service.HostUpdateEvent = push => DataManager.Instance.SetHostUID(push.HostPlayerId);
        service.PlayerCatchEvent = OnPlayerCatch;
        service.VoiceGlobalUpdateEvent = OnVoiceGlobalUpdate;
        service.StageUpdateEvent = push => DataManager.Instance.OnStageUpdate([.. push.Players]);
        service.OnPushBlackListEvent = push => DataManager.Instance.UpdateBlackList(push.Blacklist);
        service.OnFeatureStatePushEvent = OnFeatureStatePush;
        service.RegisterOnRoute<SCSceneActivityUpdate>("room.park.activity_push", OnSceneActivityUpdate);
    }

    public void UnregisterNetMessage()
    {
        var service = GameService.Instance;
        RemoveListeners(service);
        service.VoiceExitedEvent = null;
        service.VoiceJoinedEvent = service.VoiceUpdateEvent = null;
        service.TeamInfoEvent = null;
        service.GameUpateEvent = null;
        service.PlayerUpateEvent = null;
        service.InviteeTeamEvent = null;
        service.HostUpdateEvent = null;
        service.PlayerCatchEvent = null;
        service.VoiceGlobalUpdateEvent = null;
        service.StageUpdateEvent = null;
        service.OnPushBlackListEvent = null;
        service.OnFeatureStatePushEvent = null;
    }

    /// <summary>
    /// Without a GameService there is nothing to detach, so the check comes before Instance is
    /// used.
    /// </summary>
    public void OnClear()
    {
        if (GameService.CheckNull()) return;
        GameService.Instance.debugInfo += "unregister,";
        UnregisterNetMessage();
    }

    /// <summary>
    /// Sorts the channels by their Valid flag. Valid ones are converted and updated in one call,
    /// and only the IDs of the others are kept, for removal. With three channels of which two are
    /// valid, one call updates two and another removes one. Null counts as an empty list, and an
    /// empty group causes no call.
    /// </summary>
    public void SyncAllVoiceChannelInfos(IEnumerable<Channel>? channels)
    {
        var current = new List<VoiceChannelInfo>();
        var gone = new List<string>();
        foreach (var channel in channels ?? [])
        {
            if (channel.Valid) current.Add(GameService.ProtoToVoiceChannelInfo(channel)!);
            else gone.Add(channel.ChannelUid);
        }
        if (current.Count > 0) GuestVoiceManager.Instance.UpdateAllVoiceChannelInfos(current);
        if (gone.Count > 0) GuestVoiceManager.Instance.RemoveVoiceChannelInfos(gone);
    }

    /// <summary>
    /// The invitation has to be stored first, because the text below disappears as soon as
    /// IsInvitationPending returns false. That happens when the player is asked, when the
    /// invitation ends, or when the same inviter sends a new one.
    /// </summary>
    public void OnInviteScenePush(SCUserSceneInvite push)
    {
        DataManager.Instance.UpdateSceneInvitee(push);
        // UpdateSceneInvitee has already removed the ended invitation, so there is nothing to
        // announce.
        if (push.IsOver) return;
        // Tell busy players at once that the inviter is waiting, because they will only see the invitation later.
        if (GameManager.CheckNull() ? UIRoot.Front is { AllowsSceneInvitations: false } : GameManager.Instance.IsOccupied)
            Util.ShowFlyText($"{push.InviterName}邀请你一起玩，忙完就能去找TA", 3)?.RemoveWhen(() => !DataManager.Instance.IsInvitationPending(push));
        // Sent to busy players too. The text above is only an addition.
        EventDispatcher.Instance.DispatchEvent(EventType.SceneInvitee, push);
    }

    /// <summary>
    /// The methods must be the same ones that RegisterNetMessage adds. Delegates for the same
    /// method and object are equal, so they can be found again here. A lambda written out a second
    /// time would not match.
    /// </summary>
    private void RemoveListeners(GameService service)
    {
        service.RemoveListrenPlayerJoin(OnSCPlayerJoin);
        service.RemoveListrenPlayerExit(OnSCPlayerExit);
        service.RemoveListrenSceneUpdate(OnSCSceneUpdate);
    }

    /// <summary>
    /// Joins during a scene change are discarded, not kept for later. The same applies to exits
    /// below.
    /// </summary>
    private void OnSCPlayerJoin(List<DefProto.Player> players)
    {
        if (!GameManager.Instance.IsChangingScene) GameManager.Instance.OnSCPlayerJoin(players);
    }

    private void OnSCPlayerExit(List<PlayerData> players)
    {
        if (!GameManager.Instance.IsChangingScene) GameManager.Instance.OnSCPlayerExit(players);
    }

    /// <summary>
    /// During a scene change the whole message is ignored, including the stage state. Otherwise the
    /// frame is optional, and the singing contest and stage state are applied even without one.
    /// </summary>
    private void OnSCSceneUpdate(SCSceneUpdate push)
    {
        var world = GameManager.Instance;
        if (world.IsChangingScene) return;
        if (push.Frame is { } frame)
        {
            foreach (var changed in frame.ChangePlayers)
                world.OnOtherAvatarChanged(changed.Uid, changed.Avatar, changed.NickName, changed.IsMale);
            foreach (var sceneEvent in frame.Events) world.Show(sceneEvent);
            // An empty list is not passed on, so a frame with only events or channels doesn't
            // count as an update of the players.
            if (frame.Players.Count > 0) world.OnScenePlayerUpdate(frame.Players);
            SyncAllVoiceChannelInfos(frame.Channels);
        }
        SceneMan.Instance.GetCurrentSceneController<SceneStageController>()?.SetSingingContestActive(push.Singing);
        // Each state other than Open counts as closed. Passing false allows SetStageOpen to move
        // the player to or from the stage.
        DataManager.Instance.SetStageOpen(push.StageState == Stage.Types.State.Open, false);
    }

    /// <summary>
    /// The message may contain only some of the parts, and a missing part leaves the stored one
    /// unchanged. The activity state is set last, so that the new data is already in place when the
    /// state changes.
    /// </summary>
    private static void OnGameUpate(SCGameUpdate push)
    {
        var data = DataManager.Instance;
        if (push.ReadyData is { } ready) data.gameReadyData = ready;
        if (push.StartData is { } start) data.gameStartData = start;
        if (push.ResultData is { } result)
        {
            data.gameResultData = result;
            data.UpdateGameResult(result.Teams);
        }
        if (push.ShowData is { } show)
        {
            data.gameShowData = show;
            if (show.ClosePlayer.Contains(data.uid)) EventDispatcher.Instance.DispatchEvent(EventType.ActivityBanSelfVoice);
        }
        data.SetActivityState((ActivityState)push.GameEvent);
    }

    /// <summary>
    /// The coin amounts are new totals, not differences. The avatars and props replace the stored
    /// ones completely, so an empty list empties them.
    /// </summary>
    private static void OnPlayerUpate(SCPlayerUpdate push)
    {
        if (push.Player is not { } player) return;
        var data = DataManager.Instance;
        data.UpdateMoney(player.GoldCoin, player.GiftCoin);
        data.UpdateAvatarData(player.Avatars);
        data.UpdatePropCount(player.Props);
    }

    /// <summary>
    /// Shows the catch on the player who did it, if that player is found. The local player's own
    /// catches are skipped.
    /// </summary>
    private static void OnPlayerCatch(SCScenePlayerCatch push)
    {
        if (push.SrcPlayerId != DataManager.Instance.uid)
            GameManager.Instance.GetPlayer(push.SrcPlayerId)?.ShowGrabAction(push.TargetPlayerId);
    }

    /// <summary>
    /// The value is stored before the event is sent, so that listeners can already read it from
    /// DataManager.
    /// </summary>
    private static void OnVoiceGlobalUpdate(bool isOpen)
    {
        DataManager.Instance.enableGlobalVoice = isOpen;
        EventDispatcher.Instance.DispatchEvent(EventType.GlobalVoiceChange, isOpen);
    }

    /// <summary>
    /// Until the login has supplied GroupFeature, the feature values are dropped, but the
    /// facilities are still updated and the event is still sent. Keys without a case below are
    /// ignored.
    /// </summary>
    private static void OnFeatureStatePush(SCFeatureState push)
    {
        if (DataManager.Instance.GroupFeature is { } features)
        {
            foreach (var (key, value) in push.Features)
            {
                switch ((SCFeatureState.Types.Type)key)
                {
                    case SCFeatureState.Types.Type.BlindBox: features.BlindBox = value; break;
                    case SCFeatureState.Types.Type.SceneChat: features.SceneChat = value; break;
                    case SCFeatureState.Types.Type.NewBlindbox: features.NewBlindBox = value; break;
                }
            }
        }
        foreach (var facility in push.Facilities) ParkDataManager.Instance.UpdateBoatOpenTimes(facility);
        EventDispatcher.Instance.DispatchEvent(EventType.FeatureStateChange);
    }

    /// <summary>
    /// Offers the activity to both kinds of scene controller, because either may be the current
    /// one. Passing true to SetStageOpen keeps the player in their scene, unlike the call in
    /// OnSCSceneUpdate.
    /// </summary>
    private static void OnSceneActivityUpdate(SCSceneActivityUpdate push)
    {
        if (push.ActivityData is not { } activity) return;
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.ActivityNotice(activity);
        SceneMan.Instance.GetCurrentSceneController<ScenePetHomeController>()?.ActivityNotice(activity);
        DataManager.Instance.SetStageOpen(activity.StageState == Stage.Types.State.Open, true);
    }
}
