using DefProto;

namespace Server;

/// <summary>The voice room for broadcasts. Everyone can listen, but only the contest host and performers on the stage can speak.</summary>
public sealed class Broadcasts : Feature
{
    private const string BroadcastRoom = "family";
    private static readonly TimeSpan CheckTime = TimeSpan.FromSeconds(1);
    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");

    public Broadcasts(ParkServer server) : base(server) => server.Clock.RunEvery(CheckTime, EndOutdatedBroadcasts);

    internal bool IsBroadcasting(Player player) => player.Scene?.Get<BroadcastState>().Speaker == player;

    [Route("room.voice.global")]
    public Answer<SCSceneVoiceGlobal> StartOrEndBroadcast(Player player, Scene scene, CSSceneVoiceGlobal request)
    {
        // At the stage, nobody would see who is speaking.
        if (!IsContestHost(player) || scene.Type != "main") return NotTheHost;
        SetSpeaker(scene, request.State == CSSceneVoiceGlobal.Types.State.Open ? player : null);
        return new SCSceneVoiceGlobal();
    }

    public override void AddDetails(Player player, SCLogin login)
    {
        login.User = login.User.Clone();
        login.User.FamilyChannelId = BroadcastRoom;
    }

    public override void OnJoined(Scene scene, Player player) =>
        player.Push("room.voice.global_push", CreateBroadcastMessage(scene.Get<BroadcastState>().Speaker is not null));

    public override void OnLeaving(Scene scene, Player player)
    {
        if (scene.Get<BroadcastState>().Speaker == player) SetSpeaker(scene, null);
    }

    internal override bool CanJoinVoiceRoom(Player player, string room) => room == BroadcastRoom;

    /// <summary>
    /// Returns whether a player can speak in a voice room. In the room for broadcasts, only the contest host can during a broadcast, and
    /// performers, as long as they are with the others.
    /// </summary>
    internal bool CanSpeak(Player player, string room) =>
        room != BroadcastRoom || (Server.Get<Contests>().IsWithOthers(player)
            && (IsBroadcasting(player) || player.Scene?.Get<Performers>().Contains(player) == true));

    private static SCSceneVoiceGlobalUpdate CreateBroadcastMessage(bool isOn) =>
        new() { State = isOn ? SCSceneVoiceGlobalUpdate.Types.State.Open : SCSceneVoiceGlobalUpdate.Types.State.Close };

    private static void SetSpeaker(Scene scene, Player? speaker)
    {
        scene.Get<BroadcastState>().Speaker = speaker;
        scene.Push("room.voice.global_push", CreateBroadcastMessage(speaker is not null));
    }

    private bool IsContestHost(Player player) => Server.Get<Contests>().IsHost(player);

    /// <summary>Ends a broadcast when the speaker is no longer the contest host, or when a contest begins.</summary>
    private void EndOutdatedBroadcasts()
    {
        var isPlaying = Server.Get<Contests>().Playing is not null;
        foreach (var scene in Server.Get<Scenes>().All)
            if (scene.Get<BroadcastState>().Speaker is { } speaker && (isPlaying || !IsContestHost(speaker))) SetSpeaker(scene, null);
    }

    private sealed class BroadcastState
    {
        public Player? Speaker { get; set; }
    }
}
