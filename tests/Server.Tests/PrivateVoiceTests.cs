/*
 * Checks who may enter a voice room and whose sound reaches whom, with clients that talk to a test
 * server. The constructor logs in three players and moves one of them away; further players come
 * from the same login helper, which stores the uid and sign that later requests need. A test sends
 * requests, lets time pass with Run, and then tries to enter a room or looks at the pushes a
 * client has recorded. Recording has to start before the step whose pushes are checked.
 */
using DefProto;

namespace Server.Tests;

public sealed class PrivateVoiceTests : IDisposable
{
    private readonly TestServer test = new();
    /// <summary>
    /// Filled by LogIn. The uid names a player in requests, and the sign is sent when they enter a
    /// voice room. Looking up a client that LogIn hasn't stored throws.
    /// </summary>
    private readonly Dictionary<TestPlayer, (long Uid, string Sign)> logins = [];
    private readonly TestPlayer anna;
    private readonly TestPlayer ben;
    private readonly TestPlayer stranger;

    public PrivateVoiceTests()
    {
        (anna, ben, stranger) = (LogIn("安娜"), LogIn("本"), LogIn("外人"));
        // Puts the stranger about 85 units from the origin, while Anna and Ben stay where they
        // entered the scene. Tests that need the stranger near them first move the stranger to the
        // origin.
        stranger.Link.Notify(
            "room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 60, Z = 60 } } });
        // A notification brings no answer to wait for, so time must pass before a test can rely on
        // the new position.
        test.Run(0.1);
    }

    public void Dispose() => test.Dispose();

    /// <summary>All players in the park learn the name of the voice room, so the server has to keep strangers out.</summary>
    [Theory]
    [InlineData(FacilityType.TferrisWheel, 2001)]
    [InlineData(FacilityType.TtrainStation, 0)]
    [InlineData(FacilityType.Tboat, 1)]
    public void Only_the_riders_can_enter_the_voice_room_of_their_ride(FacilityType ride, int rideId)
    {
        var room = anna.SendRequest<SCFacilityStart>(
            "room.facility.start", new CSFacilityStart { Type = ride, Id = rideId, InviteUid = logins[ben].Uid }).ChannelUid;
        ben.SendRequest<SCFacilityReply>(
            "room.facility.reply", new CSFacilityReply { Type = ride, Id = rideId, InviterUid = logins[anna].Uid, IsAgree = true });
        test.Run(0.1);
        Assert.True(CanEnterVoiceRoom(anna, room) && CanEnterVoiceRoom(ben, room));
        Assert.False(CanEnterVoiceRoom(stranger, room));
    }

    /// <summary>
    /// Follows one count of sounds through the whole test: 1 after the first, still 1 while Ben is
    /// blocked, 2 after the block is lifted, and still 2 once the stranger has left the team. Each
    /// phase builds on the one before, so the steps can't change places.
    /// </summary>
    [Fact]
    public void Player_hears_their_contest_team_until_they_block_the_speaker_or_leave()
    {
        foreach (var player in logins.Keys) player.JoinScene("main");
        test.Run(0.5);
        anna.SendRequest<SCSceneChat>("room.chat.text", new CSSceneChat { Text = "我来主持", Type = CSSceneChat.Types.Type.Scene });
        test.Run(0.5);
        // Recording starts before the Ready event, because the team's id and channel are read from
        // the last push that follows it.
        var teams = ben.RecordPushes<SCTeamInfo>("room.team.update_push");
        anna.SendRequest<SCGameControl>(
            "room.game.control", new CSGameControl { GameEvent = Game.Types.Event.Ready, GameType = (Game.Types.Type)1 });
        test.Run(0.1);
        var team = teams[^1].Teams[0];
        foreach (var player in new[] { ben, stranger }) player.SendRequest<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = team.Id });
        Assert.True(CanEnterVoiceRoom(ben, team.ChannelId) && CanEnterVoiceRoom(stranger, team.ChannelId));
        Assert.False(CanEnterVoiceRoom(anna, team.ChannelId));

        var heard = stranger.RecordPushes<VoiceSound>("voice.room.sound");
        var microphones = stranger.RecordPushes<VoiceSpeaker>("voice.room.speaker");
        ben.Link.Notify("voice.room.speaker", new VoiceSpeaker { Speaks = true });
        Speak();
        Assert.Single(heard);
        Block(CSBlockUser.Types.Operate.Add);
        Speak();
        Assert.Single(heard);
        Block(CSBlockUser.Types.Operate.Remove);
        Speak();
        Assert.Equal(2, heard.Count);
        // Ben switches his microphone on once, yet three pushes are expected: true for that, false
        // when the block begins and true when it ends.
        Assert.Equal([true, false, true], microphones.Select(microphone => microphone.Speaks));
        stranger.SendRequest<SCTeamExit>("room.team.exit", new CSTeamExit());
        test.Run(3);
        Speak();
        Assert.Equal(2, heard.Count);

        // Others can't lead a member away from the team by talking to them.
        var answer = stranger.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[ben].Uid });
        Assert.Equal(SCSceneVoiceJoin.Types.Code.Invalid, answer.Code);

        void Block(CSBlockUser.Types.Operate operation) =>
            stranger.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { Operate = operation, PlayerUid = logins[ben].Uid });

        void Speak()
        {
            ben.Link.Notify("voice.room.sound", new VoiceSound { Sound = Google.Protobuf.ByteString.CopyFromUtf8("x") });
            test.Run(0.1);
        }
    }

    /// <summary>
    /// A talk can be asked for by a player's uid or by its channel's uid, and both ways have to be
    /// refused. Otherwise, knowing the channel would be enough to listen from afar.
    /// </summary>
    [Fact]
    public void Player_cannot_join_a_voice_channel_from_far_away()
    {
        var talk = anna.SendRequest<SCSceneVoiceJoin>(
            "room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[ben].Uid }).Channel.ChannelUid;
        foreach (var request in new CSSceneVoiceJoin[] { new() { PlayerUid = logins[anna].Uid }, new() { ChannelUid = talk } })
            Assert.Equal(SCSceneVoiceJoin.Types.Code.Invalid, stranger.SendRequest<SCSceneVoiceJoin>("room.voice.join", request).Code);
        Assert.False(CanEnterVoiceRoom(stranger, talk));
    }

    [Fact]
    public void Player_leaves_the_voice_channel_when_they_walk_out_of_sight()
    {
        var talk = anna.SendRequest<SCSceneVoiceJoin>(
            "room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[ben].Uid }).Channel.ChannelUid;
        ben.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
        MoveStranger(new Vector3());
        stranger.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
        test.Run(10);
        // Shows that ten seconds close together cost nobody their place, so the stranger's refusal
        // further down comes from the distance.
        Assert.All((TestPlayer[])[anna, ben, stranger], player => Assert.True(CanEnterVoiceRoom(player, talk)));
        MoveStranger(new Vector3 { X = 900, Y = -50 });
        test.Run(10);
        Assert.Equal((true, true, false), (CanEnterVoiceRoom(anna, talk), CanEnterVoiceRoom(ben, talk), CanEnterVoiceRoom(stranger, talk)));

        void MoveStranger(Vector3 place) =>
            stranger.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = place } });
    }

    /// <param name="isGroup">Whether the player who has blocked Ben is already talking to Anna.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_is_told_whose_block_keeps_them_from_talking_to_others(bool isGroup)
    {
        stranger.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3() } });
        test.Run(0.1);
        // Operate is not set, so the message carries its protobuf default, and the test depends on
        // that default adding a block.
        stranger.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = logins[ben].Uid });
        if (isGroup)
        {
            var talk = stranger.SendRequest<SCSceneVoiceJoin>(
                "room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[anna].Uid }).Channel.ChannelUid;
            anna.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
        }
        var messages = ben.RecordPushes<SCGameMsgPush>("game.msg.push");
        ben.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[stranger].Uid });
        // In a group, Ben gets one message, which names the stranger (外人) as somebody who is also
        // in the talk and says that the two can't speak together. Without a group, he must get no
        // message at all.
        Assert.Equal(isGroup ? ["外人也在这里聊天，你们俩不能一起说话"] : [], messages.Select(message => message.Content));
    }

    [Fact]
    public void Guest_who_has_blocked_one_of_two_friends_cannot_keep_them_apart_by_talking_to_the_other()
    {
        test.Park.Invoke(() =>
            test.Park.Get<Relationships>().StrengthenRelationship(logins[anna].Uid, logins[ben].Uid, Relationship.Played));
        stranger.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3() } });
        test.Run(0.1);
        stranger.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = logins[ben].Uid });
        var talk = stranger.SendRequest<SCSceneVoiceJoin>(
            "room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[anna].Uid }).Channel.ChannelUid;
        anna.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
        var invitations = anna.RecordPushes<SCSceneVoiceJoin>("room.voice.join_push");
        // Ben asks for the talk that holds the player who has blocked him, and the answer may name
        // a different channel. The variable is overwritten so that Anna's single invitation is
        // compared with the channel Ben really got.
        talk = ben.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk }).Channel.ChannelUid;
        test.Run(0.1);
        Assert.Equal([talk], invitations.Select(invitation => invitation.Channel.ChannelUid));
    }

    [Fact]
    public void Player_who_cannot_talk_to_the_nearest_one_because_of_a_block_talks_to_someone_else_nearby()
    {
        stranger.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3() } });
        test.Run(0.1);
        ben.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = logins[stranger].Uid });
        var invitations = anna.RecordPushes<SCSceneVoiceJoin>("room.voice.join_push");
        // Ben names the stranger, whom he has blocked himself, yet the one invitation must reach
        // Anna. So the request has to be passed on to another player instead of being dropped.
        ben.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[stranger].Uid });
        test.Run(0.1);
        Assert.Single(invitations);
    }

    /// <param name="blocker">Who has blocked the other: Anna, or one of the others. Empty if nobody has.</param>
    /// <param name="acquaintances">Whom Ben knows: Anna, one of the others, or both. Empty if he knows nobody.</param>
    [Theory]
    [InlineData("", "", true)]
    [InlineData("甲", "", false)]
    [InlineData("甲", "乙", true)]
    [InlineData("安娜", "", false)]
    [InlineData("安娜", "安娜乙", true)]
    public void Player_leaves_a_companion_for_a_larger_group_only_when_the_companion_can_follow(
        string blocker, string acquaintances, bool changes)
    {
        // Anna and Ben must already be talking, and the blocks and acquaintances must exist,
        // before the three others form the larger group that may draw Ben away.
        Talk(anna, ben);
        TestPlayer[] others = [LogIn("甲"), LogIn("乙"), LogIn("丙")];
        if (blocker == "甲") others[0].SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = logins[anna].Uid });
        if (blocker == "安娜") anna.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = logins[others[0]].Uid });
        // The text is searched for each name, so "安娜乙" makes Ben know both. When 甲 has blocked
        // Anna, Ben stays with her if he knows nobody, but leaves if he knows 乙.
        foreach (var (name, other) in new[] { ("安娜", anna), ("乙", others[1]) })
            if (acquaintances.Contains(name))
                test.Park.Invoke(() => test.Park.Get<Relationships>().StrengthenRelationship(
                    logins[ben].Uid, logins[other].Uid, Relationship.Played));
        var exits = ben.RecordPushes<SCSceneVoiceExit>("room.voice.exit_push");
        Talk(others);
        test.Run(3);
        Assert.Equal(changes, exits.Count > 0);

        // The first player opens the channel by naming the second, and all but the first then join
        // it by its uid. At least two players are needed, since players[1] is read.
        void Talk(params TestPlayer[] players)
        {
            var talk = players[0].SendRequest<SCSceneVoiceJoin>(
                "room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[players[1]].Uid }).Channel.ChannelUid;
            foreach (var player in players[1..])
                player.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Newcomers_cannot_drive_a_player_out_of_a_talk_by_blocking_them(bool areNewcomersFriends)
    {
        test.Park.Invoke(() =>
            test.Park.Get<Relationships>().StrengthenRelationship(logins[anna].Uid, logins[ben].Uid, Relationship.Played));
        var talk = anna.SendRequest<SCSceneVoiceJoin>(
            "room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[ben].Uid }).Channel.ChannelUid;
        TestPlayer[] newcomers = [LogIn("甲"), LogIn("乙")];
        // With true, the newcomers are as close to each other as Anna and Ben are. The outcome
        // must not depend on it: the newcomer who blocks gets one exit push, and Ben gets none.
        if (areNewcomersFriends)
        {
            test.Park.Invoke(() => test.Park.Get<Relationships>().StrengthenRelationship(
                logins[newcomers[0]].Uid, logins[newcomers[1]].Uid, Relationship.Played));
        }
        foreach (var player in (TestPlayer[])[ben, .. newcomers])
            player.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
        var exits = ben.RecordPushes<SCSceneVoiceExit>("room.voice.exit_push");
        var newcomerExits = newcomers[0].RecordPushes<SCSceneVoiceExit>("room.voice.exit_push");
        newcomers[0].SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = logins[ben].Uid });
        test.Run(0.1);
        Assert.Equal((0, 1), (exits.Count, newcomerExits.Count));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_cannot_hear_a_lobby_while_they_have_no_seat_in_it(bool isKicked)
    {
        // Keeps the uid from the last answer. That both players can enter the room named after it
        // shows that they share one lobby.
        var house = 0L;
        foreach (var player in (TestPlayer[])[anna, stranger])
            house = player.SendRequest<SCHouseJoin>("house.house.join", new CSHouseJoin { GameId = 10007 }).GameData.HouseUid;
        foreach (var player in (TestPlayer[])[anna, stranger]) Assert.True(CanEnterVoiceRoom(player, $"house {house}"));
        var heard = stranger.RecordPushes<VoiceSound>("voice.room.sound");
        anna.Link.Notify("voice.room.speaker", new VoiceSpeaker { Speaks = true });
        Assert.True(CanStrangerHear());
        LoseSeat();
        Assert.False(CanStrangerHear());
        stranger.SendRequest<SCHouseGameJoin>("house.game.join", new CSHouseGameJoin { SlotId = -1 });
        Assert.True(CanStrangerHear());

        // Even during the game, a player without a seat must not hear the others.
        LoseSeat();
        anna.SendRequest<SCHouseGameReady>("house.game.ready", new CSHouseGameReady());
        anna.SendRequest<SCHouseGameStart>("house.game.start", new CSHouseGameStart());
        Assert.False(CanStrangerHear());

        void LoseSeat()
        {
            // The kick is aimed at slot 1, so the stranger has to sit there both times: after
            // joining the lobby and after taking a seat again.
            if (isKicked) anna.SendRequest<SCHouseGameKick>("house.game.kick", new CSHouseGameKick { SlotId = 1 });
            else stranger.SendRequest<SCHouseGameExit>("house.game.exit", new CSHouseGameExit());
        }

        // Can be called repeatedly. Three seconds let the last change of seats take effect, then
        // the list is cleared so that older sounds don't count, and then Anna sends a single
        // sound. Her microphone must have been switched on before.
        bool CanStrangerHear()
        {
            test.Run(3);
            heard.Clear();
            anna.Link.Notify("voice.room.sound", new VoiceSound { Sound = Google.Protobuf.ByteString.CopyFromUtf8("x") });
            test.Run(0.1);
            return heard.Count > 0;
        }
    }

    /// <summary>A voice needs 3,000 bytes per second, in 50 messages.</summary>
    [Fact]
    public void Eight_friends_with_the_same_address_hear_each_other_without_delay_when_all_talk_at_once()
    {
        const int FriendCount = 8;
        // 20 seconds with 50 sounds each make 1,000 per friend. The loop lets 0.02 seconds pass
        // per round, which keeps to that rate.
        const int SoundCount = 20 * 50;
        // ToArray is needed, because enumerating the query a second time would log in eight more
        // players.
        var friends = Enumerable.Range(0, FriendCount).Select(number => LogIn($"朋友{number}", "school")).ToArray();
        var talk = friends[0].SendRequest<SCSceneVoiceJoin>(
            "room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[friends[1]].Uid }).Channel.ChannelUid;
        foreach (var friend in friends)
        {
            friend.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
            Assert.True(CanEnterVoiceRoom(friend, talk));
            friend.Link.Notify("voice.room.speaker", new VoiceSpeaker { Speaks = true });
        }
        var heard = friends[0].RecordPushes<VoiceSound>("voice.room.sound");
        // 60 bytes in 50 messages make the 3,000 bytes per second of one voice.
        var sound = new VoiceSound { Sound = Google.Protobuf.ByteString.CopyFrom(new byte[60]) };
        for (var i = 0; i < SoundCount; i++)
        {
            foreach (var friend in friends) friend.Link.Notify("voice.room.sound", sound);
            test.Run(0.02);
        }
        // Seven other friends times 1,000 sounds make 7,000; the listener's own sounds aren't
        // expected back. No time passes after the last round, so a late sound would be missing
        // here too.
        Assert.Equal((FriendCount - 1) * SoundCount, heard.Count);
    }

    [Fact]
    public void Guest_who_always_leaves_at_once_is_not_heard_any_more()
    {
        var guest = LogIn("客", "school");
        var heard = ben.RecordPushes<VoiceSound>("voice.room.sound");
        for (var i = 0; i < 5; i++)
        {
            var talk = guest.SendRequest<SCSceneVoiceJoin>(
                "room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[ben].Uid }).Channel.ChannelUid;
            ben.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { ChannelUid = talk });
            foreach (var player in new[] { ben, guest }) Assert.True(CanEnterVoiceRoom(player, talk));
            guest.Link.Notify("voice.room.speaker", new VoiceSpeaker { Speaks = true });
            guest.Link.Notify("voice.room.sound", new VoiceSound { Sound = Google.Protobuf.ByteString.CopyFromUtf8("x") });
            test.Run(1);
            guest.SendRequest<SCSceneVoiceExit>("room.voice.exit", new CSSceneVoiceExit());
        }
        // Five rounds send one sound each, and Ben hears two of them. Both players are still let
        // into the room in all five, as the loop asserts, so it is the sound that is held back and
        // not the entry.
        Assert.Equal(2, heard.Count);
    }

    [Fact]
    public void Guest_who_joins_and_leaves_all_the_time_does_not_keep_others_from_talking()
    {
        var guest = LogIn("客", "school");
        var invitations = ben.RecordPushes<SCSceneVoiceJoin>("room.voice.join_push");
        for (var i = 0; i < 50; i++)
        {
            guest.SendRequest<SCSceneVoiceJoin>("room.voice.join", new CSSceneVoiceJoin { PlayerUid = logins[ben].Uid });
            guest.SendRequest<SCSceneVoiceExit>("room.voice.exit", new CSSceneVoiceExit());
            test.Run(0.2);
        }
        // The guest asks for Ben 50 times in about ten seconds. At least one invitation shows that
        // the guest isn't ignored from the start, and more than eight would mean that Ben is
        // called again and again.
        Assert.InRange(invitations.Count, 1, 8);
    }

    /// <summary>
    /// Connects a client, logs it in, puts it into the default scene and stores its login. Without
    /// an address isOwn is true; with one it is false, and clients given the same text share that
    /// address. Storing a client twice would throw.
    /// </summary>
    private TestPlayer LogIn(string name, string? address = null)
    {
        var player = test.Connect(isOwn: address is null, address);
        var login = player.LogIn(name);
        player.JoinScene();
        logins.Add(player, (login.User.Uid, login.RtcSign));
        return player;
    }

    /// <summary>
    /// Sends the enter request itself and takes an empty error text as success, so a call is a step
    /// of the test as well as a check.
    /// </summary>
    private bool CanEnterVoiceRoom(TestPlayer player, string roomName) =>
        player.GetRequestError<VoiceDone>("voice.room.enter", new VoiceEnter { Room = roomName, Sign = logins[player].Sign }) == "";
}
