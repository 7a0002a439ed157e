using Platform;

namespace Client.Tests.Social;

public sealed class VoiceTests
{
    [Fact]
    public void Those_who_stand_together_talk_until_one_walks_away()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => Room(anna) is not null && Room(anna) == Room(ben));
        Assert.Equal([ben.Uid], Partners(anna));
        Assert.Equal([anna.Uid], Partners(ben));

        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 20)));
        park.RunUntil(() => Room(anna) is null && Room(ben) is null);
        Assert.Empty(Partners(anna));

        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(1, 0, 0)));
        park.RunUntil(() => Room(anna) is not null && Room(anna) == Room(ben));
    }

    [Fact]
    public void Nobody_talks_with_whom_they_have_blocked()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameService.Instance.BanPlayer(anna.Uid, true, "test"));
        park.Run(5);
        Assert.Null(Room(anna));
        // The server refuses it as well.
        var code = "";
        anna.Do(() => GameService.Instance.VoiceJoin(ben.Uid, _ => code = "joined", (error, _) => code = error));
        park.Run(1);
        Assert.Equal("OBE-105", code);
    }

    [Fact]
    public void A_voice_reaches_the_others_in_the_room()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => Room(anna) is not null && Room(anna) == Room(ben));
        uint volume = 0;
        ben.Do(() => VoiceRoomManager.Instance.AddPlayersVolumeEvent(volumes => volume = Math.Max(volume, volumes.GetValueOrDefault(anna.Uid))));

        var tone = Enumerable.Range(0, IVoiceDevice.FrameLength).Select(i => (short)(8000 * Math.Sin(i * 0.06))).ToArray();
        var codec = new VoiceCodec();
        for (var i = 0; i < 30; i++)
        {
            anna.Do(() => GameService.Instance.SendVoice(false, codec.Encode(tone)));
            park.Run(0.02);
        }
        Assert.InRange(volume, 31u, 100u);

        volume = 0;
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(false));
        park.Run(1);
        anna.Do(() => GameService.Instance.SendVoice(false, codec.Encode(tone)));
        park.Run(1);
        Assert.Equal(0u, volume);
    }

    private static string? Room(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

    private static List<long> Partners(ParkPlayer player) => player.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId());
}
