/*
 * Places the player at the start of the race and moves them between voice rooms. SelfFirstSetPos
 * enters the team's channel. When the player or their teammate is first to reach the finish,
 * OnPlayerEnterEndChunk leaves that channel for the common one, where banners are added for
 * finished players. Joining players get their colour, and teammates also a voice banner.
 */
using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>Handles players who join or leave a parkour race, or reach the finish.</summary>
public sealed partial class ChunkController
{
    private const float CelebrationTime = 5;

    /// <summary>
    /// Set before the room is requested, so a second arrival can't request it again. hasFinishVoice
    /// follows only when the room's callback runs.
    /// </summary>
    private bool hasAskedForFinishVoice;
    private bool hasFinishVoice;

    /// <summary>Returns the uids of players who have reached the finish and are still in the scene.</summary>
    public List<long> GetAllEnterFinishedPlayer() =>
        [.. (endChunk?.HasEnterPlayers ?? [])
            .Where(uid => uid == DataManager.Instance.uid || GameManager.Instance.GetPlayer(uid) is not null)];

    public void OnPlayerEnterEndChunk(Player player, LChunkBase finish)
    {
        if (player.isSelf)
        {
            GameService.Instance.ParkourGameEnd();
            if (IsWaitingForTeammate())
                Util.ShowFlyText($"等{Group.FindTeammate()!.playerData.nick_name}也跑到终点，才算到达！", 4)?.RemoveWhen(() => !IsWaitingForTeammate());
            if (TableManager.Instance.GetParkourChunkByID(finish.ChunkId) is { Photo: true })
                GameManager.Instance.mainUI?.mainUIPhotograph.SetCameraObjState(true);
        }
        // Someone who finishes before the room is ready gets no banner here. The callback in
        // JoinVoiceRoomAtFinish adds them, since it looks up the finished players only then.
        if (!hasAskedForFinishVoice && (player.isSelf || player.playerData.uid == Group.GetOtherPlayerId())) JoinVoiceRoomAtFinish();
        else if (hasFinishVoice) owner.AddPlayerVoiceBanner(FindFinishedPlayers());
    }

    /// <summary>
    /// Without a finish section the comparison is null == false, which is false, so nobody is
    /// waited for.
    /// </summary>
    private bool IsWaitingForTeammate() =>
        Group.FindTeammate() is { } mate && !Data.SelfTeamFinished && endChunk?.HasEnterPlayers.Contains(mate.playerData.uid) == false;

    private static void ShowRunnerColor(Player player) => player.ShowParkourMatchEffect(Data.GetPlayerColor(player.playerData.uid));

    private void SelfFirstSetPos()
    {
        if (!Data.IsFennikLogin())
            EventDispatcher.Instance.DispatchEvent(
                EventType.ParkGuideFacilityState, DefProto.Facility.Types.Type.Tparkour,
                DefProto.ParkGuide.Types.FacilityRecordType.FrtPlayed);
        if (Self is not { } self) return;
        // The list holds only the player, so this shows their colour and returns before the
        // teammate steps. That is why FetchCpName is called separately below.
        OnPlayerJoinScene([self]);
        // After an offline restore the player stays where they are instead of going to the start.
        if (!Group.IsOfflineRestore)
        {
            hasInitSelfStartPos = true;
            MovePlayerToStart();
        }
        m_WaiteStartObj?.SmartSetActive(false);
        var alone = new Dictionary<long, PlayerData?> { [self.playerData.uid] = self.playerData };
        owner.EnterVoice(Data.SelfTeamVoiceChannel, VoiceRoomType.ParkourTeamRoom, alone, _ =>
            owner.AddPlayerVoiceBanner(FindOtherPlayers(Group.SelfTeam?.PlayerIDs ?? [])));
        FetchCpName();
    }

    private void SelfFirstFennikSetPos()
    {
        hasInitSelfStartPos = true;
        if (!selfStartPos.IsAlive()) return;
        MovePlayerToStart();
        m_WaiteStartObj?.SmartSetActive(false);
    }

    private void OnEnterScene(SceneType previousScene)
    {
        hasEnterScene = true;
        enterSceneAction?.Invoke();
        if (Data.IsFennikLogin() && Self is { } self) OnPlayerJoinScene([self]);
    }

    private void OnPlayerJoinScene(List<Player> players)
    {
        foreach (var player in players) ShowRunnerColor(player);
        var mates = players.FindAll(player => !player.isSelf && Group.SelfTeam?.PlayerIDs.Contains(player.playerData.uid) == true);
        if (mates.Count == 0) return;
        owner.AddPlayerVoiceBanner(mates);
        FetchCpName();
    }

    /// <summary>
    /// Uses |= so that a later exit by someone else doesn't clear the flag.
    /// </summary>
    private void OnPlayerExitScene(List<Player> players) =>
        cpOffLined |= players.Exists(player => player.playerData.uid == Group.GetOtherPlayerId());

    private void FetchCpName()
    {
        // Keeps the first name found. Calling this again is harmless, and needed when the teammate
        // arrives later.
        if (cpName.Length == 0 && Group.FindTeammate() is { } mate) cpName = mate.playerData.nick_name;
    }

    private void OnParkourGameEnd(DefProto.SCParkourEndPush push) => endChunk?.SendParticle(CelebrationTime);

    /// <summary>Joins the voice room in which the players of both teams can talk after the race.</summary>
    private void JoinVoiceRoomAtFinish()
    {
        hasAskedForFinishVoice = true;
        // The team's channel is left before the common one is entered.
        owner.ExitVoice();
        var players = new Dictionary<long, PlayerData?>();
        if (Self is { } self) players[self.playerData.uid] = self.playerData;
        if (Group.FindTeammate() is { } mate) players[mate.playerData.uid] = mate.playerData;
        owner.EnterVoice(Data.CommonVoiceChannel, VoiceRoomType.ParkourComRoom, players, _ =>
        {
            hasFinishVoice = true;
            owner.AddPlayerVoiceBanner(FindFinishedPlayers());
        });
    }

    private List<Player> FindFinishedPlayers() => FindOtherPlayers(endChunk?.HasEnterPlayers ?? []);

    /// <summary>
    /// Skips the player, and OfType drops the nulls for uids without a player in the scene.
    /// </summary>
    private static List<Player> FindOtherPlayers(IEnumerable<long> uids) =>
        [.. uids.Where(uid => uid != DataManager.Instance.uid).Select(GameManager.Instance.GetPlayer).OfType<Player>()];
}
