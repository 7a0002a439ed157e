using DefProto;

namespace Server.Tests;

public sealed class PrivateVoiceTests : IDisposable
{
    private readonly TestServer test = new();
    private readonly Dictionary<TestPlayer, (long Uid, string Sign)> people = [];
    private readonly TestPlayer anna;
    private readonly TestPlayer ben;
    private readonly TestPlayer stranger;

    public PrivateVoiceTests()
    {
        (anna, ben, stranger) = (Enter("安娜"), Enter("本"), Enter("外人"));
        stranger.Link.Notify(
            "room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 60, Z = 60 } } });
        test.Run(0.1);
    }

    public void Dispose() => test.Dispose();

    /// <summary>All players in the park learn the name of the voice room, so the server has to keep strangers out.</summary>
    [Theory]
    [InlineData(FacilityType.TferrisWheel, 2001)]
    [InlineData(FacilityType.TtrainStation, 0)]
    [InlineData(FacilityType.Tboat, 1)]
    public void Those_who_ride_together_are_among_themselves(FacilityType ride, int id)
    {
        var room = anna.Ask<SCFacilityStart>(
            "room.facility.start", new CSFacilityStart { Type = ride, Id = id, InviteUid = people[ben].Uid }).ChannelUid;
        ben.Ask<SCFacilityReply>(
            "room.facility.reply", new CSFacilityReply { Type = ride, Id = id, InviterUid = people[anna].Uid, IsAgree = true });
        test.Run(0.1);
        Assert.True(MayEnter(anna, room) && MayEnter(ben, room));
        Assert.False(MayEnter(stranger, room));
    }

    [Fact]
    public void A_team_is_among_itself_but_for_who_has_blocked_somebody_or_left()
    {
        foreach (var player in people.Keys) player.Join("main");
        test.Run(0.5);
        anna.Ask<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
        test.Run(0.5);
        var teams = ben.Hear<SCTeamInfo>("room.team.update_push");
        anna.Ask<SCGameControl>(
            "room.game.control", new CSGameControl { GameEvent = Game.Types.Event.Ready, GameType = (Game.Types.Type)1 });
        test.Run(0.1);
        var team = teams[^1].Teams[0];
        foreach (var player in new[] { ben, stranger }) player.Ask<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = team.Id });
        Assert.True(MayEnter(ben, team.ChannelId) && MayEnter(stranger, team.ChannelId));
        Assert.False(MayEnter(anna, team.ChannelId));

        var heard = stranger.Hear<VoiceSound>("voice.room.sound");
        ben.Link.Notify("voice.room.speaker", new VoiceSpeaker { Speaks = true });
        Speak();
        Assert.Single(heard);
        Block(CSBlockUser.Types.Operate.Add);
        Speak();
        Assert.Single(heard);
        Block(CSBlockUser.Types.Operate.Remove);
        Speak();
        Assert.Equal(2, heard.Count);
        stranger.Ask<SCTeamExit>("room.team.exit", new CSTeamExit());
        test.Run(3);
        Speak();
        Assert.Equal(2, heard.Count);

        void Block(CSBlockUser.Types.Operate what) =>
            stranger.Ask<SCBlockUser>("game.user.block", new CSBlockUser { Operate = what, PlayerUid = people[ben].Uid });

        void Speak()
        {
            ben.Link.Notify("voice.room.sound", new VoiceSound { Sound = Google.Protobuf.ByteString.CopyFromUtf8("x") });
            test.Run(0.1);
        }
    }

    [Fact]
    public void Nobody_talks_along_from_far_away()
    {
        var talk = anna.Ask<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = people[ben].Uid }).Channel.ChannelUid;
        foreach (var asked in new CSSceneVoiceJoin[] { new() { PlayerUid = people[anna].Uid }, new() { ChannelUid = talk } })
            Assert.Equal(SCSceneVoiceJoin.Types.Code.Invalid, stranger.Ask<SCSceneVoiceJoin>("room.voice.join", asked).Code);
        Assert.False(MayEnter(stranger, talk));
    }

    /// <summary>The stranger joins the voice channel while standing beside the others, and then walks far away.</summary>
    [Fact]
    public void Who_walks_out_of_sight_hears_no_more()
    {
        var talk = anna.Ask<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = people[ben].Uid }).Channel.ChannelUid;
        ben.Ask<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
        Stand(new Vector3());
        stranger.Ask<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
        test.Run(10);
        Assert.All((TestPlayer[])[anna, ben, stranger], player => Assert.True(MayEnter(player, talk)));
        Stand(new Vector3 { X = 900, Y = -50 });
        test.Run(10);
        Assert.Equal((true, true, false), (MayEnter(anna, talk), MayEnter(ben, talk), MayEnter(stranger, talk)));

        void Stand(Vector3 place) =>
            stranger.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = place } });
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_loses_their_seat_in_a_lobby_hears_no_more_until_they_sit_again(bool isSentOff)
    {
        var house = 0L;
        foreach (var player in (TestPlayer[])[anna, stranger])
            house = player.Ask<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10007 }).GameData.HouseUid;
        foreach (var player in (TestPlayer[])[anna, stranger]) Assert.True(MayEnter(player, $"house {house}"));
        var heard = stranger.Hear<VoiceSound>("voice.room.sound");
        anna.Link.Notify("voice.room.speaker", new VoiceSpeaker { Speaks = true });
        Assert.True(Hears());
        LoseSeat();
        Assert.False(Hears());
        stranger.Ask<SCHouseGameJoin>("house.game.join", new CSHouseGameJoin { SlotId = -1 });
        Assert.True(Hears());

        // A player without a seat must not hear the others during the game either.
        LoseSeat();
        anna.Ask<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        anna.Ask<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        Assert.False(Hears());

        void LoseSeat()
        {
            if (isSentOff) anna.Ask<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { SlotId = 1 });
            else stranger.Ask<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        }

        bool Hears()
        {
            test.Run(3);
            heard.Clear();
            anna.Link.Notify("voice.room.sound", new VoiceSound { Sound = Google.Protobuf.ByteString.CopyFromUtf8("x") });
            test.Run(0.1);
            return heard.Count > 0;
        }
    }

    private TestPlayer Enter(string name)
    {
        var player = test.Connect();
        var login = player.Enter(name);
        player.Join();
        people.Add(player, (login.User.Uid, login.RtcSign));
        return player;
    }

    private bool MayEnter(TestPlayer player, string room) =>
        player.Refused<VoiceDone>("voice.room.enter", new VoiceEnter { Room = room, Sign = people[player].Sign }) == "";
}
