/*
 * Applies the server's messages to the local race. SubscribeToRaceEvents connects the handlers:
 * update pushes bring in objects, deadlines and the phase, while event pushes play pickups and
 * machine hits. The end push stores the ranking, the winner and the gift, then schedules the
 * result window and, after it, the gift offer. Those delayed steps can outlive the race, so they
 * check the cleared flag that Clear sets.
 */
using DefProto;
using MachineType = DefProto.BridgeRace.Types.MachineType;
using Phase = DefProto.BridgeRace.Types.Phase;
using Rank = DefProto.BridgeRace.Types.Rank;

namespace Client;

/// <summary>Handles the server's messages during the bridge race.</summary>
public sealed partial class SubGameBridgeRace
{
    private const int ResultDelay = 5000;
    /// <summary>
    /// Must stay longer than ResultDelay. Both delays start with the end push, and the offer is
    /// dropped unless the result window is already open.
    /// </summary>
    private const int GiftDelay = 6000;
    private const int LastWinningRank = 3;

    /// <summary>
    /// Init calls this after InitWorldItems, so the course is set up before a handler touches it.
    /// </summary>
    private void SubscribeToRaceEvents()
    {
        GameService.Instance.AddListrenSceneUpdate(OnSCSceneUpdate);
        var events = EventDispatcher.Instance;
        events.AddListener<DefProto.Player>(EventType.SubGamePlayerJoinScene, OnSCPlayerJoin);
        events.AddListener<long>(EventType.SubGamePlayerExitScene, OnPlayerExitScene);
        events.AddListener<SCBridgeRaceUpdate>(EventType.BridgeRaceUpdatePush, OnBridgeRaceUpdatePush);
        events.AddListener<SCBridgeRaceEnd>(EventType.BridgeRaceEndPush, OnBridgeRaceEndPush);
        events.AddListener<SCBridgeRaceRankUpdate>(EventType.BridgeRaceRankPush, OnBridgeRaceRankPush);
        events.AddListener<SCBridgeRaceEvent>(EventType.BridgeRaceEventPush, OnBridgeRaceEventPush);
        events.AddListener<SCBridgeRaceAgainPush>(EventType.BridgeRaceAgainPush, OnBridgeRaceAgainPush);
    }

    private void UnsubscribeFromSceneUpdates()
    {
        if (!GameService.CheckNull()) GameService.Instance.RemoveListrenSceneUpdate(OnSCSceneUpdate);
    }

    /// <summary>
    /// An update without a frame counts as one without players, and players who have no racer here
    /// are skipped.
    /// </summary>
    private void OnSCSceneUpdate(SCSceneUpdate update)
    {
        foreach (var player in update.Frame?.Players ?? []) GetPlayer(player.Uid)?.UpdateData(player);
    }

    /// <summary>Adds new objects to the course, and updates those that have changed.</summary>
    private void OnBridgeRaceUpdatePush(SCBridgeRaceUpdate push)
    {
        foreach (var brick in push.Bricks) AddBrick(brick);
        foreach (var door in push.Props) AddDoor(door);
        foreach (var machine in push.Machines) AddMachine(machine);
        foreach (var player in push.Players) UpdatePlayerGameData(player);
        // ToList copies the matching keys first, so that netPlayerMap may change while the loop
        // runs.
        foreach (var watcher in netPlayerMap.Keys.Where(IsPlayerSpectator).ToList()) OnPlayerExitScene(watcher);
        foreach (var bridge in push.Bridges) GetBridgeByID(bridge.Id)?.UpdateData(bridge);
        if (push.HostPlayerUid != hostPlayerUID)
        {
            // Stored before the racers refresh their control flags, so that a flag based on the
            // host sees the new one.
            hostPlayerUID = push.HostPlayerUid;
            foreach (var player in netPlayerMap.Values) player.UpdateControlFlag();
        }
        // Compares the stored deadlines with the new ones, so it must run before they are
        // overwritten. The confetti appears once, when the end deadline is first set: stored
        // (5000, 0) and a pushed end of 90000 load it, but the next push finds 90000 stored and
        // doesn't. A client whose first update already has an end deadline skips it, because its
        // begin deadline is still 0.
        if (beginDeadlineTime > 0 && endDeadlineTime == 0 && push.EndDeadline > 0)
            ResourceManager.Instance.LoadSceneObject(Folder + "ConfettiSpray").ChangeParent(EndPointEffectContainer, reset: true);
        (beginDeadlineTime, endDeadlineTime) = (push.BeginDeadline, push.EndDeadline);
        SetPhase(push.Phase);
    }

    private void SetPhase(Phase newPhase)
    {
        // Updates repeat the current phase, so only a real change may go on. Otherwise the start
        // of the game would be tracked again with each push.
        if (newPhase == phase) return;
        phase = newPhase;
        if (phase == Phase.Running) FormTeamDataManager.Instance.TrackPointGameStart();
    }

    private void OnBridgeRaceEventPush(SCBridgeRaceEvent push)
    {
        foreach (var pickup in push.Pickups)
        {
            if (GetPlayer(pickup.PlayerId) is not { } player) continue;
            // A pickup doesn't say what was taken, so its ID is looked up among the bricks and
            // then among the doors.
            if (GetBrickByID(pickup.Id) is { } brick) player.CollectBrick(brick);
            if (GetDoor(pickup.Id) is not { } door) continue;
            RemoveDoor(door.ID);
            door.CollectToPlayer(player);
        }
        foreach (var hit in push.Machines) PlayMachineEvent(hit);
    }

    private void PlayMachineEvent(SCBridgeRaceEvent.Types.Machine hit)
    {
        // Everyone sees the racer fall, but only the player who was hit hears the sound and
        // reports the hit.
        var isOwn = hit.PlayerId == OwnUid;
        if (GetPlayer(hit.PlayerId) is { } player)
        {
            switch ((MachineType)hit.Type)
            {
                case MachineType.Mtbomb:
                    player.PlayFallWithDirection(hit.LostBricks, hit.Direction);
                    break;
                case MachineType.Mtwheel:
                    if (isOwn) PlaySound("Hit");
                    player.PlayFallWithDirection(hit.LostBricks, hit.Direction);
                    break;
                case MachineType.Mtspikes:
                    if (isOwn) PlaySound("GroundPrickle");
                    player.PlayFall(hit.LostBricks);
                    break;
            }
        }
        if (!isOwn) return;
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_TRACK, ("track_name", "bridgerace_hit"), ("param1", hit.Type),
            ("param2", FormTeamDataManager.Instance.GameUid));
    }

    private void OnBridgeRaceRankPush(SCBridgeRaceRankUpdate push) => UpdateRank(push.Ranks);

    private void UpdateRank(IEnumerable<Rank> ranks)
    {
        // Copies the ranks and stores them before the event is sent, because listeners read
        // rankList.
        rankList = [.. ranks];
        EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceRankUpdate);
    }

    private void OnBridgeRaceEndPush(SCBridgeRaceEnd push)
    {
        UpdateRank(push.Ranks);
        phase = Phase.Settle;
        winnerTeamID = push.WinnerTeamId;
        // Null if the server sent no gift for this player, which makes HasGiftOffer false.
        EndGift = push.Gifts.GetValueOrDefault(OwnUid);
        rewardStage?.ShowResultDisplay();
        After(ResultDelay, OpenResultWindow);
        After(GiftDelay, OfferGiftForTeammate);
    }

    private void OpenResultWindow()
    {
        if (cleared) return;
        var rank = GetSelfRank();
        var isWon = rank <= LastWinningRank;
        // Ranks 1 to 3 open the winning window. Spectators get it too, and it replaces its title
        // for them. The callback keeps the window for OfferGiftForTeammate, which checks whether
        // it is still open.
        UIManager.Instance.OpenPopWindow(
            isWon || isSpectator ? UIDef.SubGameBridgeRaceResultPop : UIDef.SubGameBridgeRaceResultPop2, window => result = window);
        if (!isSpectator)
        {
            FormTeamDataManager.Instance.TrackPointGameResult(
                isWon ? FormTeamDataManager.ResultEnum.Win : FormTeamDataManager.ResultEnum.Lost, rank);
        }
    }

    public override bool HasGiftOffer =>
        EndGift is { List.Count: > 0 } && Teammate is { } partner && SubGameManager.Instance.IsPlayerOnline(partner.Id);

    /// <summary>
    /// Null if the team's data has nobody but the player.
    /// </summary>
    private DefProto.BridgeRace.Types.Player? Teammate =>
        GetPlayerGameDataWithTeamID(GetSelfTeamID()).FindLast(record => record.Id != OwnUid);

    private void OfferGiftForTeammate()
    {
        // Don't offer a gift if the player has already closed the result window.
        if (cleared || result is not { m_IsClose: false }) return;
        // HasGiftOffer has just checked that EndGift exists and its list isn't empty, so the first
        // gift can be read.
        if (HasGiftOffer)
            UIManager.Instance.ShowSubPopWindow(
                UIDef.SubGameBridgeRaceGiftPop,
                args: new UIBridgeRaceGiftPop.Arg { playerInfo = Teammate, giftInfo = EndGift!.List[0] });
    }

    private void OnBridgeRaceAgainPush(SCBridgeRaceAgainPush push)
    {
        // A house ID of -1 sends the player back to the lobby whatever their house. Any other ID
        // only applies to the matching house.
        if (push.HouseId == -1 || push.HouseId == HostAppInfo.Instance.HouseId) SubGameManager.Instance.ReturnToLobby();
    }

    protected override string GetNameForGifts(long playerUid) => GetPlayerGameDataByUid(playerUid)?.Nickname ?? "未知玩家";

    protected override void OnGift(GiftManager.GiftInfo gift, bool show)
    {
        // Sent both when a gift starts and when it ends. The mask is opened afterwards, so a new
        // mask gets its gift from the argument.
        EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceShowGift, gift, show);
        if (show) UIManager.Instance.OpenPopWindow(UIDef.SubGameBridgeRaceGiftMask, args: gift);
    }
}
