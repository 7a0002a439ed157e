using DefProto;

namespace Server;

/// <summary>A voice room in which everyone hears the contest host, and the performers on the stage.</summary>
public sealed class Broadcasts : Feature
{
    private const string BroadcastRoom = "family";
    private static readonly TimeSpan CheckTime = TimeSpan.FromSeconds(1);
    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");

    public Broadcasts(ParkServer server) : base(server) => server.Clock.Every(CheckTime, EndOutdatedBroadcasts);

    internal bool IsSpeaking(Player player) => player.Scene?.Get<BroadcastState>().Speaker == player;

    [Route("room.voice.global")]
    public Answer<SCSceneVoiceGlobal> SetSpeaker(Player player, Scene scene, CSSceneVoiceGlobal request)
    {
        if (!IsHost(player)) return NotTheHost;
        SetSpeaker(scene, request.State == CSSceneVoiceGlobal.Types.State.Open ? player : null);
        return new SCSceneVoiceGlobal();
    }

    public override void AddDetails(Player player, SCLogin login)
    {
        login.User = login.User.Clone();
        login.User.FamilyChannelId = BroadcastRoom;
    }

    public override void OnJoined(Scene scene, Player player) =>
        player.Push("room.voice.global_push", Describe(scene.Get<BroadcastState>().Speaker is not null));

    public override void OnLeaving(Scene scene, Player player)
    {
        if (scene.Get<BroadcastState>().Speaker == player) SetSpeaker(scene, null);
    }

    internal override bool MayHear(Player player, string room) => room == BroadcastRoom;

    /// <summary>
    /// Returns whether a player can speak in a voice room. In this feature's room, only the contest host and performers can.
    /// </summary>
    internal bool CanSpeak(Player player, string room) =>
        room != BroadcastRoom || IsHost(player) || player.Scene?.Get<Performers>().Contains(player) == true;

    private static SCSceneVoiceGlobalUpdate Describe(bool isOn) =>
        new() { State = isOn ? SCSceneVoiceGlobalUpdate.Types.State.Open : SCSceneVoiceGlobalUpdate.Types.State.Close };

    private static void SetSpeaker(Scene scene, Player? speaker)
    {
        scene.Get<BroadcastState>().Speaker = speaker;
        scene.Push("room.voice.global_push", Describe(speaker is not null));
    }

    private bool IsHost(Player player) => Server.Get<Contests>().IsHost(player);

    /// <summary>Ends a broadcast if someone else has become the contest host, or if a contest has begun.</summary>
    private void EndOutdatedBroadcasts()
    {
        var isPlaying = Server.Get<Contests>().Playing is not null;
        foreach (var scene in Server.Get<Scenes>().All)
            if (scene.Get<BroadcastState>().Speaker is { } speaker && (isPlaying || !IsHost(speaker))) SetSpeaker(scene, null);
    }

    private sealed class BroadcastState
    {
        public Player? Speaker { get; set; }
    }
}
