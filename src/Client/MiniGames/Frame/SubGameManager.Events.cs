/*
 * Passes on what GameService reports, mostly as EventDispatcher events, and keeps netPlayers up to
 * date. Joins and exits change netPlayers first and are announced only if they changed it, so a
 * listener that calls IsPlayerOnline already gets the new answer. SubscribeToEvents and
 * UnsubscribeFromEvents must mirror each other: a listener added in one has to be removed in the
 * other.
 */
using DefProto;

namespace Client;

/// <summary>Handles events that concern every mini-game: players who join or leave, gifts, server messages and lost connections.</summary>
public sealed partial class SubGameManager
{
    private const float HintTime = 2;
    private const float BannerTime = 3;

    /// <summary>All other players in the game's scene, by their uid.</summary>
    private readonly Dictionary<long, DefProto.Player> netPlayers = [];

    /// <summary>
    /// OnSCPlayerJoin keeps the player's own uid out of netPlayers, so it is checked separately.
    /// </summary>
    public bool IsPlayerOnline(long uid) => uid == DataManager.Instance.uid || netPlayers.ContainsKey(uid);

    /// <summary>
    /// Picks the gifts out of a scene update; SubGameGifts listens for the event and queues them.
    /// An update without a frame counts as having no events.
    /// </summary>
    private static void OnSCSceneUpdate(SCSceneUpdate update)
    {
        foreach (var sceneEvent in update.Frame?.Events ?? [])
            if (sceneEvent.TypeId == Event.Types.EventType.FennikGift)
                EventDispatcher.Instance.DispatchEvent(EventType.OnFennikGiftEvent, sceneEvent);
    }

    private static void OnServerMessage(Event.Types.ServerMessageParam param) => UIManager.Instance.ShowServerMessage(param);

    private static void FennikVoiceRoomStateChange(bool hasJoined)
    {
        if (!hasJoined) return;
        // A game without a table row gets landscape, because the pattern doesn't match null.
        var isPortrait = FindGameRow(RealGameID) is { IsPortrait: true };
        PlatformCompatManager.Instance.SetOrientation(isPortrait ? ScreenOrientation.Portrait : ScreenOrientation.LandscapeLeft, false);
    }

    /// <summary>
    /// Both callbacks are the same, so whichever one runs, the player returns to the game entry and
    /// the team data is cleared.
    /// </summary>
    private static void OnDisconnected(bool canRetry) =>
        ParkConnection.AskAfterDisconnect(canRetry, QuitGameAndClearLobbyData, QuitGameAndClearLobbyData);

    private static void QuitGameAndClearLobbyData() => App.QuitToGameEntry(FormTeamDataManager.Clear);

    private void SubscribeToEvents()
    {
        var service = GameService.Instance;
        service.AddListenerOnDisconnected(OnDisconnected);
        service.AddListrenSceneUpdate(OnSCSceneUpdate);
        service.AddListrenPlayerJoin(OnSCPlayerJoin);
        service.AddListrenPlayerExit(OnSCPlayerExit);
        EventDispatcher.Instance.AddListener<Event.Types.ServerMessageParam>(EventType.ServerMessage, OnServerMessage);
        EventDispatcher.Instance.AddListener<bool>(EventType.FennikVoiceRoomStateChange, FennikVoiceRoomStateChange);
    }

    private void UnsubscribeFromEvents()
    {
        // The service may already be gone, and then only the listeners at EventDispatcher are left
        // to remove.
        if (!GameService.CheckNull())
        {
            var service = GameService.Instance;
            service.RemoveListenerOnDisconnected(OnDisconnected);
            service.RemoveListrenSceneUpdate(OnSCSceneUpdate);
            service.RemoveListrenPlayerJoin(OnSCPlayerJoin);
            service.RemoveListrenPlayerExit(OnSCPlayerExit);
        }
        EventDispatcher.Instance.RemoveListener<Event.Types.ServerMessageParam>(EventType.ServerMessage, OnServerMessage);
        EventDispatcher.Instance.RemoveListener<bool>(EventType.FennikVoiceRoomStateChange, FennikVoiceRoomStateChange);
    }

    private void OnSCPlayerJoin(IEnumerable<DefProto.Player> players)
    {
        // TryAdd fails for a uid that is already known, so a player who is reported twice is
        // announced once.
        foreach (var player in players)
            if (player.Uid != DataManager.Instance.uid && netPlayers.TryAdd(player.Uid, player))
                EventDispatcher.Instance.DispatchEvent(EventType.SubGamePlayerJoinScene, player);
    }

    private void OnSCPlayerExit(List<PlayerData> players)
    {
        // The event carries just the uid, since the player's entry has been removed by then. An
        // unknown uid raises no event.
        foreach (var player in players)
            if (netPlayers.Remove(player.uid)) EventDispatcher.Instance.DispatchEvent(EventType.SubGamePlayerExitScene, player.uid);
    }
}
