/*
 * Plays through voice chat with several simulated clients in one simulated park: who shares a
 * channel, who hears whom, when a microphone counts as on, and how residents follow the people
 * they talk to. A typical test joins players, places them with ForceSetPosition or lets them walk
 * with GoToPosition, runs the park until a condition holds, and then compares what the clients
 * know. Code that touches a client's singletons goes through that player's Do, because each client
 * has its own. The helpers at the end of the class read the main voice room and its members in
 * this way. Three tests leave the park out and examine VoiceDevice or VoicePlayback directly with
 * a simulated card or clock.
 */
using Client.Tests.Wandering;
using DefProto;
using Google.Protobuf;
using Microsoft.Extensions.Time.Testing;
using Platform;

namespace Client.Tests.Social;

public sealed class VoiceTests
{
    [Theory]
    [InlineData(60)]
    [InlineData(240)]
    public void Players_share_a_voice_channel_until_one_of_them_walks_away(double frameRate)
    {
        using var park = new TestPark(frameRate: frameRate);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // Equal IDs alone would not do, because two players without a channel both have null. The
        // null check makes sure that there really is a room.
        park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        Assert.Equal([ben.Uid], GetUidsInVoiceRoom(anna));
        Assert.Equal([anna.Uid], GetUidsInVoiceRoom(ben));

        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, 20)));
        // Anna has not moved, but her room ID must become null too: a channel does not go on with
        // a single person in it.
        park.RunUntil(() => GetVoiceRoomId(anna) is null && GetVoiceRoomId(ben) is null);
        Assert.Empty(GetUidsInVoiceRoom(anna));

        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(1, 0, 0)));
        park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
    }

    /// <summary>On a slow connection, a running player seems to be much farther behind than they really are.</summary>
    [Fact]
    public void Friends_who_run_one_behind_the_other_stay_in_the_same_voice_channel()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", delay: 0.3), park.Join("ben", delay: 0.3));
        park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        // Both take a turn at the front, so the result cannot depend on who joined first or who
        // started the channel.
        foreach (var (first, last) in new[] { (anna, ben), (ben, anna) })
        {
            // They start 6 units apart, at -60 and -54, and both run towards positive X. The one
            // at -54 therefore stays in front for the whole run.
            last.Do(() => last.Self!.ForceSetPosition(new Vector3(-60, 0, 0)));
            first.Do(() => first.Self!.ForceSetPosition(new Vector3(-54, 0, 0)));
            park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
            park.Run(3);
            // The channel is checked after each of the 60 short steps, not just at the end.
            // Otherwise, friends who lose each other for a moment and meet again would go
            // unnoticed.
            for (var i = 0; i < 60; i++)
            {
                foreach (var friend in new[] { anna, ben }) friend.Do(() => friend.Self!.moveVector = new(1, 0));
                park.Run(0.1);
                Assert.True(GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben), "They have lost each other.");
            }
            // Both must stand still before the next round swaps their places, or they would run on
            // while the test waits for them to share a channel again.
            foreach (var friend in new[] { anna, ben }) friend.Do(() => friend.Self!.moveVector = default);
        }
    }

    [Fact]
    public void Player_leaves_the_voice_channel_when_they_change_scenes()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        // The list leaves out the player who asks, so a count of 2 means that Ben shares the
        // channel with both Anna and Cleo.
        park.RunUntil(() => GetUidsInVoiceRoom(ben).Count == 2);
        anna.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.Run(5);
        Assert.Equal([cleo.Uid], GetUidsInVoiceRoom(ben));
        // The scene change must also empty the list of channels nearby, because Anna could
        // otherwise still be offered one from the scene she has left.
        Assert.Empty(anna.Do(() => GuestVoiceManager.Instance.GetNearbyVoiceRoom()));
    }

    [Fact]
    public void Player_never_shares_a_voice_channel_with_someone_they_have_blocked()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => GameService.Instance.BanPlayer(anna.Uid, true, "test"));
        // That something does not happen cannot be awaited with a condition, so the park runs for
        // a fixed time in which the two would normally find each other.
        park.Run(5);
        Assert.Null(GetVoiceRoomId(anna));
        // The server must not let a blocked player join the voice channel.
        var code = "";
        // Asks the server directly, without the client's own choice of channels. Both callbacks
        // write to the same variable, so the check fails if the server lets Anna in ("joined") and
        // also if it doesn't answer at all ("").
        anna.Do(() => GameService.Instance.VoiceJoin(ben.Uid, _ => code = "joined", (error, _) => code = error));
        park.Run(1);
        Assert.Equal("OBE-105", code);
    }

    [Fact]
    public void Blocked_player_leaves_the_voice_channel_and_the_others_stay()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        // The pattern rejects null and keeps Anna's room ID in a variable, with which the other
        // two are compared.
        park.RunUntil(() => GetVoiceRoomId(anna) is { } room && room == GetVoiceRoomId(ben) && room == GetVoiceRoomId(cleo));
        ben.Do(() => GameService.Instance.BanPlayer(anna.Uid, true, "test"));
        park.RunUntil(() => GetVoiceRoomId(anna) is null);
        // Anna still stands near the others after she has left. The extra time shows that she
        // isn't put back into the channel, and that the other two don't lose theirs a little
        // later.
        park.Run(5);
        Assert.Null(GetVoiceRoomId(anna));
        Assert.NotNull(GetVoiceRoomId(ben));
        Assert.Equal(GetVoiceRoomId(ben), GetVoiceRoomId(cleo));
    }

    [Fact]
    public void Resident_in_the_voice_channel_follows_the_player_and_accepts_a_ride()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var resident = Partners.MeetResident(park, anna);
        anna.Do(() => anna.Self!.GoToPosition(new Vector3(12, 0, 39), null));
        park.Run(14);
        // The upper limit shows that the resident has come along, and the lower one that they keep
        // some distance instead of standing inside the player.
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, resident.Transform.Position), 0.5f, 4);

        // Arriving here freezes Anna and brings up the button for inviting friends. The stop 3
        // units earlier lets the test check the following before the ride takes over.
        anna.Do(() => anna.Self!.GoToPosition(new Vector3(12, 0, 42), null));
        park.RunUntil(() => anna.Self!.IsFrozen);
        // Several buttons can share this class, so the right one is found by its label. First
        // throws if the label is missing.
        anna.Press(anna.World.FindAll<UIMsgSecondaryBtnItem>().First(button => button.m_BtnTxt.Value == "邀请好友").OnBtnClick);
        park.RunUntil(() => anna.Window is UIFriendListController);
        anna.Press(((UIFriendListController)anna.Window!).OnClickEnsure);
        // Nobody answers for the resident here, so the condition can be met only if the resident
        // accepts the invitation without help.
        park.RunUntil(() => anna.Self!.IsCarried && resident.IsCarried);
    }

    [Fact]
    public void Friends_who_arrive_while_the_invitation_list_is_open_are_added_to_it()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        Partners.MeetResident(park, anna);
        anna.Do(() => anna.Self!.GoToPosition(new Vector3(12, 0, 42), null));
        park.RunUntil(() => anna.Self!.IsFrozen);
        anna.Press(anna.World.FindAll<UIMsgSecondaryBtnItem>().First(button => button.m_BtnTxt.Value == "邀请好友").OnBtnClick);
        park.RunUntil(() => anna.Window is UIFriendListController);
        // Two friends start a conversation far away, and then come closer.
        var friends = new[] { park.Join("ben"), park.Join("carl") };
        // At -40, both friends stand on the same spot far from Anna and can form a channel of
        // their own. At 1, they come to her as a pair that is already talking, which is harder
        // than two single arrivals.
        foreach (var distance in new[] { -40, 1 })
        {
            foreach (var friend in friends)
                friend.Do(() => friend.Self!.ForceSetPosition(anna.Self!.Transform.Position + distance * Vector3.UnitX));
            park.Run(8);
        }
        // Superset takes the names that must be there first. The list may hold more, such as the
        // resident whom Anna met before.
        Assert.Superset(
            new HashSet<string> { "ben", "carl" },
            anna.Window!.Object.GetAllBelow<UIFriendItem>().Select(row => row.nameText.Value).ToHashSet());
    }

    [Fact]
    public void Resident_stays_on_the_ground_when_the_player_they_follow_jumps()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var resident = Partners.MeetResident(park, anna);
        // Anna starts on the resident's side of the park: a resident at Z = 5 sends her to Z = 8,
        // and one at Z = -5 sends her to Z = -8.
        anna.Do(() => anna.Self!.ForceSetPosition(resident.Transform.Position.Z > 0 ? new Vector3(0, 0, 8) : new Vector3(0, 0, -8)));
        for (var tenths = 0; tenths < 80; tenths++)
        {
            // The integer division changes the direction after 20 steps: steps 0 to 19 give 0 and
            // run towards positive X, steps 20 to 39 give 1 and run back. The 80 steps make two
            // round trips, and the jump flag is set anew in each step.
            anna.Do(() => (anna.Self!.moveVector, anna.Self.jumpFlag) = (new(tenths / 20 % 2 == 0 ? 1 : -1, 0), true));
            park.Run(0.1);
            Assert.InRange(resident.Transform.Position.Y, -0.1f, 0.1f);
        }
        anna.Do(() => (anna.Self!.moveVector, anna.Self.jumpFlag) = (default, false));
        // The resident must stay on the ground when the player climbs the jumping course.
        foreach (var block in (Vector3[])[new(55, 0.6f, 32), new(55.9f, 1.3f, 29.4f), new(56.8f, 2, 26.8f), new(57.7f, 2.7f, 24.2f)])
        {
            anna.Do(() => anna.Self!.ForceSetPosition(block));
            park.Run(7);
            Assert.InRange(resident.Transform.Position.Y, -0.1f, 0.1f);
        }
    }

    [Fact]
    public void Resident_uses_the_stairs_when_they_follow_a_player_to_the_train_station()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var resident = Partners.MeetResident(park, anna);
        // The route leads from the ground up to the platform and down again, so the stairs are
        // needed in both directions. Each place comes with the height at which the resident must
        // end up.
        foreach (var (place, height) in ((Vector3, float)[])[(new(-33, 0, -27), 0), (new(-53, 2.7f, -42.4f), 2.68f), (new(-39, 0, -40), 0)])
        {
            anna.Do(() => anna.Self!.GoToPosition(place, null));
            for (var tenths = 0; tenths < 250; tenths++)
            {
                park.Run(0.1);
                var feet = resident.Transform.Position;
                // Measures how far the feet are above the ground beneath them. A resident who went
                // straight up to the platform or stepped off its edge would hang in the air for
                // some steps and exceed 0.3, even if they arrived at the right place.
                Assert.True(anna.Do(() => feet.Y - Util.GetUnderFootingGround(feet, 1).Y) < 0.3f, $"There is nothing under {feet}.");
            }
            Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, resident.Transform.Position), 0.5f, 4);
            Assert.Equal(height, resident.Transform.Position.Y, 0.1f);
        }
    }

    [Fact]
    public void Resident_walks_around_the_chess_tables_when_they_follow_a_player()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var resident = Partners.MeetResident(park, anna);
        var table = anna.World.FindAll<Gobang>()[0].Transform.Position;
        // The first two places lie on opposite sides of the table, as do the last two. The direct
        // way from 3.5 to -3.5 leads through the middle of the table, so following in a straight
        // line would fail.
        foreach (var side in (Vector3[])[new(3.5f, 0, 0), new(-3.5f, 0, 0), new(0, 0, 3.5f), new(0, 0, -3.5f)])
        {
            anna.Do(() => anna.Self!.GoToPosition(table + side, null));
            for (var tenths = 0; tenths < 200; tenths++)
            {
                park.Run(0.1);
                // The distance to the table's centre is checked on the way, after each step,
                // because the place of arrival says nothing about the path.
                Assert.True(Vector3.Distance(table, resident.Transform.Position) > 1.4f);
            }
            Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, resident.Transform.Position), 0.5f, 4);
        }
    }

    [Fact]
    public void Resident_who_stands_with_two_friends_blocks_neither_friends_view()
    {
        using var park = new TestPark(residents: 1);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var resident = Partners.MeetResident(park, anna);
        MovePlayerTo(anna, Vector3.Zero);
        // Ben is put almost on top of the resident, 0.2 to one side, and then 0.5 to one side and
        // 1 farther along Z. Each case is repeated as a mirror image, so moving to a fixed side is
        // not enough.
        foreach (var (aside, ahead) in ((float, float)[])[(0.2f, 0), (-0.2f, 0), (0.5f, 1), (-0.5f, 1)])
        {
            // Ben's place is derived from the resident's, so the resident must have come to rest
            // first. The second wait gives them time to make room.
            park.Run(6);
            MovePlayerTo(ben, resident.Transform.Position + new Vector3(aside, 0, ahead));
            park.Run(6);
            foreach (var friend in new[] { anna, ben })
            {
                var way = resident.Transform.Position - friend.Self!.Transform.Position;
                // Both friends have been turned to rotation 0, so one strip along Z fits both. It
                // is 0.8 wide to each side and reaches from 0.8 to -5: a resident at (0.5, 0, -2)
                // from a friend fails, one at (1, 0, -2) passes.
                Assert.False(Math.Abs(way.X) < 0.8f && way.Z is < 0.8f and > -5, $"The resident stands {way} from a player.");
            }
        }
    }

    [Fact]
    public void Residents_who_stand_beside_the_same_players_do_not_overlap()
    {
        using var park = new TestPark(residents: 3);
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        var residents = anna.Do(() => GameManager.Instance.OtherPlayers.Values.Where(other => other.playerData.uid > 800_000).ToArray());
        // The first two residents are to join the channel of Anna and Ben. The third becomes
        // Cleo's partner through the record that is saved on the server below.
        var (channelResidents, partner) = (residents[..2], residents[2]);
        park.Server.Invoke(() =>
            park.Server.Accounts.Save(partner.playerData.uid, "couple", new DefProto.Player.Types.Couple { Uid = cleo.Uid }));
        MovePlayerTo(cleo, new Vector3(-14, 0, 0));
        // Each attempt looks for a resident who is still missing from Anna's channel and puts Anna
        // and Ben 1 and 2 units beside them. It then returns false even if that worked, and the
        // next attempt finds out whether somebody is still missing.
        park.RunUntil(() =>
        {
            if (channelResidents.FirstOrDefault(resident => !GetUidsInVoiceRoom(anna).Contains(resident.playerData.uid)) is not { } missing)
                return true;
            MovePlayerTo(anna, missing.Transform.Position + Vector3.UnitX);
            MovePlayerTo(ben, missing.Transform.Position + Vector3.UnitX * 2);
            park.Run(4);
            return false;
        });
        MovePlayerTo(anna, Vector3.Zero);
        MovePlayerTo(ben, Vector3.UnitX);
        // Cleo appears on Anna's free side, since Ben stands on the other one, with three slightly
        // different values of Z. Going back to -14 first makes her partner arrive anew each time,
        // while the other two already have their places.
        foreach (var ahead in (float[])[0, -0.25f, -0.5f])
        {
            MovePlayerTo(cleo, new Vector3(-14, 0, 0));
            park.Run(12);
            MovePlayerTo(cleo, new Vector3(-1, 0, ahead));
            park.Run(12);
            foreach (var resident in channelResidents)
                Assert.True(
                    Vector3.Distance(resident.Transform.Position, partner.Transform.Position) > 0.8f,
                    $"Two stand at {partner.Transform.Position}.");
        }
    }

    [Fact]
    public void Players_share_a_voice_channel_when_they_meet_while_talking_to_residents()
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        for (var round = 0; round < 3; round++)
        {
            anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-20, 0, 0)));
            ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(20, 0, 0)));
            // Being apart includes having no channel. The first half of the condition is needed
            // because two null IDs would count as equal.
            park.RunUntil(() => GetVoiceRoomId(anna) is null || GetVoiceRoomId(anna) != GetVoiceRoomId(ben));
            foreach (var player in new[] { anna, ben })
            {
                // Residents may walk on, so the nearest one is looked up again in each attempt.
                // The loop ends when the player shares a channel with somebody.
                park.RunUntil(() =>
                {
                    if (GetUidsInVoiceRoom(player).Count > 0) return true;
                    var resident = player.Do(() => GameManager.Instance.OtherPlayers.Values.Where(other => other.playerData.uid > 800_000)
                        .MinBy(other => Vector3.Distance(other.Transform.Position, player.Self!.Transform.Position))!);
                    player.Do(() => player.Self!.ForceSetPosition(resident.Transform.Position + Vector3.UnitX));
                    return false;
                });
            }
            // The meeting below proves something only if both are already in channels, and in
            // different ones. Ben then has to find Anna although neither of them is free.
            Assert.NotEqual(GetVoiceRoomId(anna), GetVoiceRoomId(ben));

            var place = anna.Self!.Transform.Position;
            ben.Do(() => ben.Self!.ForceSetPosition(place + Vector3.UnitZ));
            park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
            // Players must be listed before residents, because the first ones in the list are the easiest to invite.
            Assert.Equal(ben.Uid, GetUidsInVoiceRoom(anna)[0]);
            Assert.Equal(anna.Uid, GetUidsInVoiceRoom(ben)[0]);
            // The banner shows the player's own name first, followed by the friend. This is why
            // the two lists begin in opposite order, while the ID lists above leave out the
            // player.
            Assert.Equal(["anna", "ben"], GetListedNames(anna)[..2]);
            Assert.Equal(["ben", "anna"], GetListedNames(ben)[..2]);
        }

        // Reads the names from the banner as the player sees them, in the order of its rows.
        // Hidden rows are skipped, as they don't belong to the visible list.
        static List<string> GetListedNames(ParkPlayer player) => player.Do(() => player.World.FindFirst<VoiceBannerController>()!.list.Rows
            .Where(head => head.IsActive).Select(head => head.GetBelow<Text>()!.Value).ToList());
    }

    [Fact]
    public void Friend_hears_the_player_only_while_their_microphone_is_on()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        uint volume = 0;
        // Keeps the highest volume reported since the variable was last set to 0, so a short sound
        // isn't missed between two checks. A report without Anna counts as 0.
        ben.Do(
            () =>
                VoiceRoomManager.Instance.AddPlayersVolumeEvent(volumes => volume = Math.Max(volume, volumes.GetValueOrDefault(anna.Uid))));

        var tone = Enumerable.Range(0, IVoiceDevice.FrameLength).Select(i => (short)(8000 * Math.Sin(i * 0.06))).ToArray();
        var codec = new VoiceCodec();
        // Sends the frame directly instead of through a recording. Since Anna's microphone is off,
        // Ben must hear nothing, even though the sound has been handed over to be sent.
        anna.Do(() => GameService.Instance.SendVoice(false, codec.Encode(tone)));
        park.Run(1);
        Assert.Equal(0u, volume);

        var banner = anna.World.FindFirst<VoiceBannerController>()!;
        Assert.Same(LoadIcon(anna, "img_mic_off"), banner.micImage.Sprite);
        anna.Press(banner.OnClickMicBtn);
        Assert.Same(LoadIcon(anna, "img_mic_on"), banner.micImage.Sprite);
        park.Run(0.5);
        // One frame after each step of 0.02 sounds like somebody who speaks without a break.
        for (var i = 0; i < 30; i++)
        {
            anna.Do(() => GameService.Instance.SendVoice(false, codec.Encode(tone)));
            park.Run(0.02);
        }
        park.Run(0.2);
        Assert.InRange(volume, 31u, 100u);
        var horn = ben.See(anna)!.playerTip!.hornObj;
        Assert.True(horn.IsActive);

        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(false));
        park.Run(1);
        Assert.False(horn.IsActive);
        // The variable holds a maximum, so the volume from the time when the microphone was on
        // would otherwise remain and spoil the last check.
        volume = 0;
        anna.Do(() => GameService.Instance.SendVoice(false, codec.Encode(tone)));
        park.Run(1);
        Assert.Equal(0u, volume);
    }

    /// <summary>
    /// Two devices share one sound card. Each must get the samples recorded while it listens, and
    /// the card's microphone may close only when neither needs it any more.
    /// </summary>
    [Fact]
    public void Microphone_stays_on_while_voice_chat_or_dog_commands_need_it()
    {
        var card = new TestCard();
        var (voiceChat, dogCommands) = (new VoiceDevice(card), new VoiceDevice(card));
        voiceChat.SetMicrophone(true);
        // Turning on a microphone that is already on must change nothing: samples 1 to 4 still
        // arrive once and in order, and the card can still be closed at the end.
        voiceChat.SetMicrophone(true);
        card.RecordSamples(1, 2, 3);
        dogCommands.SetMicrophone(true);
        card.RecordSamples(4, 5);
        Assert.Equal([1, 2, 3, 4], ReadSamples(voiceChat, 4));
        // Dog commands began to listen after sample 3, so their first sample is 4. Voice chat has
        // read up to 4 by now and leaves 5 unread.
        Assert.Equal([4, 5], ReadSamples(dogCommands, 2));

        voiceChat.SetMicrophone(false);
        Assert.True(card.HasOpenMicrophone);
        card.RecordSamples(6);
        voiceChat.SetMicrophone(true);
        // Voice chat must not get sample 5, which it left unread before it was turned off, nor
        // sample 6, which was recorded while it was off. Dog commands listened all the time and do
        // get 6.
        Assert.Empty(ReadSamples(voiceChat, 1));
        Assert.Equal([6], ReadSamples(dogCommands, 1));
        dogCommands.Dispose();
        voiceChat.Dispose();
        Assert.False(card.HasOpenMicrophone);

        // Returns an empty array if the device can't fill the whole frame, so a test can tell
        // "nothing to read" from samples that are zero.
        static short[] ReadSamples(VoiceDevice device, int count)
        {
            var frame = new short[count];
            return device.TryReadRecordedFrame(frame) ? frame : [];
        }
    }

    [Fact]
    public void Voices_are_mixed_and_stop_when_the_voice_device_is_closed()
    {
        var card = new TestCard();
        using (var device = new VoiceDevice(card))
        {
            device.Play(1, [8192, 8192, 8192]);
            device.Play(2, [16384]);
            // The 16-bit values become fractions of 32768, so 8192 is 0.25 and 16384 is 0.5. Each
            // voice sample fills two samples of the card: the first pair is 0.25 + 0.5 = 0.75, and
            // the second is voice 1 alone. Four card samples thus use two of voice 1's three
            // samples, and one is left waiting.
            Assert.Equal([0.75f, 0.75f, 0.25f, 0.25f], card.PlaySamples(4));
            Assert.Equal((1, 0), (device.CountWaitingSamples(1), device.CountWaitingSamples(2)));
        }
        // One sample of voice 1 was still waiting when the device was closed. It must not be
        // played afterwards.
        Assert.Equal([0, 0], card.PlaySamples(2));
    }

    /// <summary>
    /// The sound must not depend on how often the game draws. At 2 frames per second, a frame takes
    /// 0.5 seconds, which is longer than the permitted latency of 0.2, so voice can't wait for the
    /// next frame on either side.
    /// </summary>
    [Theory]
    [InlineData(60, 0, 0)]
    [InlineData(6, 0, 0)]
    [InlineData(2, 0.02, 0.03)]
    public void Friend_hears_the_player_quickly_and_without_interruptions(int framesPerSecond, double delay, double jitter)
    {
        using var park = new TestPark();
        var (microphone, loudspeaker) = (new TestSound(park.Clock), new TestSound(park.Clock));
        var anna = park.Join("anna", delay, jitter, settings => settings with { Voice = microphone }, keepWelcomeWindows: true);
        var ben = park.Join("ben", delay, jitter, settings => settings with { Voice = loudspeaker }, keepWelcomeWindows: true);
        foreach (var player in new[] { anna, ben }) player.Connection?.IsSteady = true;
        park.RunUntil(() => GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        park.Run(2);

        var begins = microphone.ToneBegins = park.Clock.GetUtcNow();
        // Moves the clock by one millisecond at a time, 10 seconds in all, and runs the server's
        // timers and the clients' frames by hand. A normal run of the park would not give the
        // clients such low frame rates.
        for (var i = 0; i < 10_000; i++)
        {
            park.Clock.Advance(TimeSpan.FromMilliseconds(1));
            park.Server.RunDueTimers();
            // The integer division turns the rate into a period: 60 gives 16 ms, 6 gives 166 ms
            // and 2 gives 500 ms.
            if (i % (1000 / framesPerSecond) == 0) anna.World.RunFrame();
            // Ben's frames are shifted, so that they don't fall together with Anna's. With a
            // period of 500, Anna draws at 0 and 500, and Ben at 200 and 700.
            if ((i + 300) % (1000 / framesPerSecond) == 0) ben.World.RunFrame();
        }
        var (latency, gaps) = loudspeaker.MeasureToneDelayAndGaps(begins);
        // The lower limit guards the measurement itself: a frame holds 20 ms of sound and must be
        // recorded completely before it can be sent, so a smaller delay would mean that something
        // else was heard.
        Assert.InRange(latency, 0.02, 0.2);
        Assert.Equal(0, gaps);
    }

    /// <summary>
    /// Each case gives the length of a delay, the loudness of the tone and the number of
    /// interruptions that are tolerated. A loudness of 200 is close to the level of 100 up to which
    /// TestSound treats samples as silent, so more gaps are allowed there.
    /// </summary>
    [Theory]
    [InlineData(0, 8000, 0)]
    [InlineData(30, 8000, 1)]
    [InlineData(70, 8000, 3)]
    [InlineData(150, 200, 45)]
    public void Voice_is_heard_almost_completely_when_some_of_it_arrives_late(int delayMilliseconds, int loudness, int maxInterruptions)
    {
        var clock = new FakeTimeProvider();
        var sound = new TestSound(clock);
        var playback = new VoicePlayback(sound);
        // The fixed seed brings the delays at the same moments in each run, so the limits above
        // can be tight.
        var random = new Random(1);
        var frame = new short[IVoiceDevice.FrameLength];
        var (sent, audible, waits) = (0, 0, 0);
        for (var now = 0; now < 120_000; now++)
        {
            clock.Advance(TimeSpan.FromMilliseconds(1));
            // While nothing is being held back, a delay begins with a chance of 1 in 1500 per
            // millisecond, which makes up to about 80 delays in 120,000 steps. With a length of 0,
            // the variable stays at or below 0 and nothing is late.
            if (--waits <= 0 && random.Next(1500) == 0) waits = delayMilliseconds;
            // Frame n is due after 20 * n milliseconds. During a delay nothing is delivered, and
            // afterwards the loop hands over what is overdue in one go: after 70 ms, that is three
            // or four frames at once.
            for (; waits <= 0 && sent * 20 <= now; sent++)
            {
                for (var i = 0; i < frame.Length; i++)
                    frame[i] = (short)(sent % 60 < 15
                        ? 0
                        : loudness * Math.Sin((sent * frame.Length + i) * 440 * Math.Tau / IVoiceDevice.Rate));
                audible += TestSound.CountAudibleSamples(frame);
                playback.Play(1, frame);
            }
        }
        // Silences of 0.2 seconds or more count as pauses, so the intended ones of 0.3 seconds are
        // not taken for interruptions.
        Assert.InRange(sound.CountInterruptions(0.2), 0, maxInterruptions);
        // At most 3 percent of the audible samples may be lost. The upper limit makes sure that
        // gaps are not filled by playing something twice.
        Assert.InRange(sound.CountAudibleSamples(), 0.97 * audible, audible);
    }

    [Fact]
    public void Microphone_hint_appears_only_when_the_player_first_meets_another_player()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        Partners.MeetResident(park, anna);
        park.Run(1);
        // Anna already shares a channel with the resident, but a resident doesn't count as another
        // player, so there must be no hint yet.
        Assert.Equal(0, CountHints());
        var ben = park.Join("ben");
        ben.Do(() => ben.Self!.ForceSetPosition(anna.Self!.Transform.Position));
        park.RunUntil(() => CountHints() == 1);
        // Away from other players, the microphone button and its hint must disappear.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 20)));
        park.RunUntil(() => GetVoiceRoomId(anna) is null);
        park.Run(0.6);
        Assert.Equal(0, CountHints());
        ben.Do(() => ben.Self!.ForceSetPosition(anna.Self!.Transform.Position));
        park.RunUntil(() => GetVoiceRoomId(ben) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        park.Run(1);
        // This is the second meeting with Ben, and the hint has been shown before. Being in the
        // channel again must not bring it back.
        Assert.Equal(0, CountHints());

        // The microphone hint must not appear again when the player returns to the park.
        anna.Do(() => App.QuitToGameEntry());
        // Anna's character is gone while she enters the park again, so the condition first waits
        // for it and then for the shared channel.
        park.RunUntil(() => anna.Self is not null && GetVoiceRoomId(anna) is not null && GetVoiceRoomId(anna) == GetVoiceRoomId(ben));
        park.Run(1);
        Assert.Equal(0, CountHints());

        // Other messages use the same class, so hints are counted by their text.
        int CountHints() => anna.Do(() => anna.World.FindAll<HintText>().Count(hint => hint.m_Text!.Value == "点一下麦克风就能说话"));
    }

    [Fact]
    public void Player_is_told_when_no_microphone_is_found()
    {
        using var park = new TestPark();
        var anna = park.Join("anna", configure: settings => settings with { Voice = new SilentMicrophone() });
        // Ben's simulated microphone records silence, as its tone never begins. It still delivers
        // frames, so he must not be warned: what matters is whether anything is recorded, not
        // whether it is loud.
        var ben = park.Join("ben", configure: settings => settings with { Voice = new TestSound(park.Clock) });
        Partners.WaitUntilTalking(park, anna, ben);
        foreach (var player in new[] { anna, ben }) player.Press(player.World.FindFirst<VoiceBannerController>()!.OnClickMicBtn);
        park.RunUntil(() => IsWarningVisible(anna));
        Assert.False(IsWarningVisible(ben));
        // Anna's microphone must not stay on after the failed attempt, whereas Ben's does.
        Assert.Equal([false, true], new[] { anna, ben }.Select(player => player.Do(() => VoiceRoomManager.Instance.IsMainMicOn)));

        static bool IsWarningVisible(ParkPlayer player) =>
            player.Do(() => player.World.FindAll<HintText>().Any(hint => hint.m_Text!.Value == "没有找到麦克风"));
    }

    [Fact]
    public void Open_microphone_sends_nothing_while_the_player_is_silent()
    {
        using var park = new TestPark();
        var (microphone, loudspeaker) = (new TestSound(park.Clock), new TestSound(park.Clock));
        var anna = park.Join("anna", configure: settings => settings with { Voice = microphone });
        var ben = park.Join("ben", configure: settings => settings with { Voice = loudspeaker });
        Partners.WaitUntilTalking(park, anna, ben);
        anna.Do(() => VoiceRoomManager.Instance.MainMicOn(true));
        // Whatever is sent when the microphone is turned on has arrived by the end of this time,
        // so the count taken next belongs to silence alone.
        park.Run(2);
        var pieces = loudspeaker.PieceCount;
        park.Run(1);
        Assert.Equal(pieces, loudspeaker.PieceCount);
        microphone.ToneBegins = park.Clock.GetUtcNow();
        park.Run(1);
        // Frames of 20 ms would make about 50 pieces here. Asking for more than 10 leaves room for
        // a late start, but shows that sound flows steadily.
        Assert.True(loudspeaker.PieceCount > pieces + 10);
    }

    [Fact]
    public void Microphone_is_turned_off_when_the_park_closes()
    {
        using var park = new TestPark();
        var microphone = new SilentMicrophone();
        var (anna, ben) = (park.Join("anna", configure: settings => settings with { Voice = microphone }), park.Join("ben"));
        Partners.WaitUntilTalking(park, anna, ben);
        anna.Press(anna.World.FindFirst<VoiceBannerController>()!.OnClickMicBtn);
        park.RunUntil(() => microphone.IsOpen);
        park.Server.DisconnectOthers("ben");
        // The message box shows that Anna's client has noticed the end of the connection. Before
        // that, an open microphone would be no surprise.
        park.RunUntil(() => anna.World.FindFirst<UIMsgBox>() is not null);
        Assert.False(microphone.IsOpen);
    }

    [Fact]
    public void Player_in_two_voice_rooms_is_heard_in_only_one_at_a_time()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        var (ride, stage) = (Partners.JoinLobbyAndGetVoiceRoomId(park, anna, ben), "");
        foreach (var player in new[] { anna, ben }) player.Do(() => GuestVoiceManager.Instance.ForbiddenGuestVoice(true, player));
        park.Run(0.5);
        anna.Do(() => GameService.Instance.VoiceJoin(ben.Uid, talk => stage = talk!.channel_uid, null));
        // The ID of the stage's room arrives in the callback above. Without this wait, Ben would
        // ask for a room with an empty name.
        park.Run(0.5);
        ben.Do(() => GameService.Instance.VoiceJoin(stage, _ => { }, null));
        var heard = new List<string>();
        // The listeners are added before anybody joins either room, so the test also sees a change
        // that is wrongly reported on joining. The check for an empty list below relies on this.
        ben.Do(() =>
        {
            VoiceRoomManager.Instance.AddUserAudioAvailableEvent((uid, isSpeaking) => RecordChange("ride", uid, isSpeaking));
            VoiceRoomManager.Instance.AddUserSubAudioAvailableEvent((uid, isSpeaking) => RecordChange("stage", uid, isSpeaking));
        });
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() =>
            {
                VoiceRoomManager.Instance.JoinMainVoiceRoom(ride, VoiceRoomManager.VoiceRoomType.ParkFacilityRoom, null);
                VoiceRoomManager.Instance.JoinSubVoiceRoom(stage, VoiceRoomManager.VoiceRoomType.StageRoom, null);
            });
            park.Run(0.5);
        }
        Assert.Empty(heard);
        AssertHeardAfter(() => VoiceRoomManager.Instance.MainMicOn(true), "ride True");

        // The order counts: the ride must fall silent before the stage begins, or Anna would be
        // heard in both rooms for a moment.
        AssertHeardAfter(() => VoiceRoomManager.Instance.SubMicOn(true), "ride False", "stage True");
        // When the player stops singing on the stage, their friends on the ride must hear them again.
        AssertHeardAfter(() => VoiceRoomManager.Instance.SubMicOn(false), "stage False", "ride True");
        AssertHeardAfter(() => VoiceRoomManager.Instance.SubMicOn(true), "ride False", "stage True");
        // Leaving the stage differs from turning off its microphone: the ride stays silent, and
        // the main microphone has to be turned on again in the next step.
        AssertHeardAfter(() => VoiceRoomManager.Instance.ExitSubVoiceRoom(null), "stage False");
        AssertHeardAfter(() => VoiceRoomManager.Instance.MainMicOn(true), "ride True");
        // A player must not be heard while their game is minimised.
        AssertHeardAfter(() => anna.World.NotifyPause(true), "ride False");
        // Anna leaves the ride's room and joins it again while her game is paused. No change is
        // expected, because joining must not make her audible before the game continues. After
        // that, she is heard without turning on the microphone again.
        AssertHeardAfter(() =>
        {
            VoiceRoomManager.Instance.ExitMainVoiceRoom(null);
            VoiceRoomManager.Instance.JoinMainVoiceRoom(ride, VoiceRoomManager.VoiceRoomType.ParkFacilityRoom, null);
        });
        AssertHeardAfter(() => anna.World.NotifyPause(false), "ride True");
        AssertHeardAfter(() => GameService.Instance.TearDown(), "ride False");

        // Clears the list first, so the expected entries are all that the action has caused, in
        // their order. Without expected entries, it checks that Ben noticed nothing.
        void AssertHeardAfter(Action action, params string[] expected)
        {
            heard.Clear();
            anna.Do(action);
            park.Run(0.5);
            Assert.Equal(expected, heard);
        }

        void RecordChange(string room, long uid, bool isSpeaking)
        {
            if (uid == anna.Uid) heard.Add($"{room} {isSpeaking}");
        }
    }

    /// <summary>A changed client could report that its microphone is off while everybody hears it.</summary>
    [Fact]
    public void Microphone_counts_as_on_as_long_as_its_sound_arrives()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.WaitUntilTalking(park, anna, ben);
        Assert.False(SeesMicrophoneOn());
        // The frame holds nothing but silence, so the arrival of sound is what counts, not its
        // volume. The server pushes it to Ben, and Anna's client never reports a microphone that
        // is on.
        var sound = ByteString.CopyFrom(new VoiceCodec().Encode(new short[IVoiceDevice.FrameLength]));
        park.Server.Invoke(
            () => park.Server.Find(ben.Uid)!.Push("voice.room.sound", new VoiceSound { Uid = anna.Uid, Sound = sound }));
        park.Run(0.5);
        Assert.True(SeesMicrophoneOn());
        // Nothing more has arrived in the meantime, so the microphone must count as off again
        // without any message saying so.
        park.Run(1);
        Assert.False(SeesMicrophoneOn());

        bool SeesMicrophoneOn() => ben.Do(() => VoiceRoomManager.Instance.HasMicrophoneOn(anna.Uid));
    }

    [Fact]
    public void Player_who_joins_later_sees_whose_microphone_is_on()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) player.Do(() => GuestVoiceManager.Instance.ForbiddenGuestVoice(true, player));
        var ride = Partners.JoinLobbyAndGetVoiceRoomId(park, anna, ben);
        // Anna is in the room with her microphone on before Ben joins. He can't have received the
        // change itself, so he must learn about it on joining.
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() =>
            {
                VoiceRoomManager.Instance.JoinMainVoiceRoom(ride, VoiceRoomManager.VoiceRoomType.ParkFacilityRoom, null);
                if (player == anna) VoiceRoomManager.Instance.MainMicOn(true);
            });
            park.RunUntil(() => GetVoiceRoomId(player) == ride);
            park.Run(0.2);
        }
        var head = ben.Do(() =>
        {
            UIManager.Instance.OpenLevelWindow(
                UIDef.UIVoiceBanner, null,
                new Dictionary<long, PlayerData?> { [anna.Uid] = GameManager.Instance.GetPlayer(anna.Uid)!.playerData });
            return ben.World.FindAll<VoiceBannerItemController>().Single(head => head.textName.Value == "anna");
        });
        Assert.Same(LoadIcon(ben, "img_head_mic_on"), head.headMicImage.Sprite);
        // One report of a volume shows the wave. It must disappear by itself when no further
        // report follows, which the wait of 0.6 checks.
        ben.Do(() => head.ShowWaveIfSpeaking(31));
        Assert.True(head.wave.IsActive);
        park.Run(0.6);
        Assert.False(head.wave.IsActive);
    }

    [Fact]
    public void Player_who_walks_away_leaves_the_voice_channel_even_if_they_started_it()
    {
        using var park = new TestPark();
        ParkPlayer[] friends = [park.Join("anna"), park.Join("ben"), park.Join("cleo")];
        // The test can't tell who started the channel, so each of the three leaves once. One of
        // these rounds covers the one who did.
        foreach (var leaver in friends)
        {
            // Also brings back the one who left in the round before, so each round starts with all
            // three together.
            foreach (var player in friends) player.Do(() => player.Self!.ForceSetPosition(new Vector3(0, 0, 10)));
            park.RunUntil(() => Array.TrueForAll(friends, player => GetUidsInVoiceRoom(player).Count == 2));
            leaver.Do(() => leaver.Self!.ForceSetPosition(new Vector3(25, 0, 10)));
            park.RunUntil(() => GetVoiceRoomId(leaver) is null);
            park.Run(1);
            Assert.All(friends.Where(player => player != leaver), player => Assert.Single(GetUidsInVoiceRoom(player)));
        }
    }

    [Fact]
    public void Player_who_walks_away_with_a_resident_leaves_the_voice_channel()
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        park.RunUntil(() =>
        {
            var place = anna.Do(() => GameManager.Instance.OtherPlayers.Values.Where(other => other.playerData.uid > 800_000)
                .MinBy(other => Vector3.Distance(other.Transform.Position, anna.Self!.Transform.Position))!.Transform.Position);
            foreach (var friend in new[] { anna, ben, cleo }) friend.Do(() => friend.Self!.ForceSetPosition(place + Vector3.UnitX));
            // More than two others means that Ben, Cleo and at least one resident are in Anna's
            // channel.
            return GetUidsInVoiceRoom(anna).Count > 2;
        });
        var start = anna.Self!.Transform.Position;
        // Picks a goal that is far enough away from any start: more than 20 units to the centre,
        // or at least 19 to Z = 39 if she starts within 20 units of the centre.
        var goal = start.Length() > 20 ? Vector3.Zero : new Vector3(0, 0, 39);
        // Puts both friends 6 units behind Anna, seen from her goal, so her way leads straight
        // away from them. From (0, 0, 0) to (0, 0, 39), they would stand at (0, 0, -6). They still
        // share the channel at first.
        foreach (var friend in new[] { ben, cleo })
            friend.Do(() => friend.Self!.ForceSetPosition(start - 6 * Vector3.Normalize(goal - start)));
        park.Run(1);
        Assert.Contains(ben.Uid, GetUidsInVoiceRoom(anna));
        anna.Do(() => anna.Self!.GoToPosition(goal, null));
        park.Run(15);
        // The resident may go along with Anna and keep her company, but this must not keep the
        // friends she left behind in her channel.
        Assert.DoesNotContain(ben.Uid, GetUidsInVoiceRoom(anna));
        Assert.Contains(cleo.Uid, GetUidsInVoiceRoom(ben));
    }

    /// <summary>The player stands between two voice channels, and must not be moved back to the larger one.</summary>
    [Fact]
    public void Player_who_changes_to_another_voice_channel_stays_in_it()
    {
        using var park = new TestPark();
        string[] names = ["anna", "ben", "cleo", "dora", "eve", "fred"];
        // The first four stand close together and the last two at X = 6 and 7. Anna, at X = 2, is
        // 4 units from Eve and so within reach of both groups.
        Vector3[] places = [new(2, 0, 0), new(0, 0, 0), new(1, 0, 1), new(0, 0, 1), new(6, 0, 0), new(7, 0, 0)];
        var players = names.Zip(places, (name, place) =>
        {
            var player = park.Join(name);
            player.Do(() => player.Self!.ForceSetPosition(place));
            // Zip is evaluated lazily, and ToArray runs it exactly once. Without it, going through
            // the players again would make them join again.
            return player;
        }).ToArray();
        var (anna, large, small) = (players[0], players[..4], players[4..]);
        park.RunUntil(() => AreTogether(large) && AreTogether(small) && GetVoiceRoomId(anna) != GetVoiceRoomId(small[0]));
        // The button can take Anna elsewhere only when her client knows both channels, so the test
        // waits until two are listed.
        park.RunUntil(() => anna.Do(() => GuestVoiceManager.Instance.GetNearbyVoiceRoom().Count) == 2);
        anna.Press(anna.World.FindFirst<VoiceBannerController>()!.OnClickChgBtn);
        // Gives the automatic choice of channels enough time to take Anna back to the larger
        // group, which must not happen.
        park.Run(5);
        Assert.True(AreTogether([anna, .. small]));
        Assert.True(AreTogether(large[1..]));
        Assert.NotEqual(GetVoiceRoomId(anna), GetVoiceRoomId(large[1]));

        // After walking away, the player must be able to join the first voice channel again.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(30, 0, 0)));
        park.RunUntil(() => GetVoiceRoomId(anna) is null);
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-1, 0, 0)));
        park.RunUntil(() => AreTogether(large));

        static bool AreTogether(ParkPlayer[] players) =>
            GetVoiceRoomId(players[0]) is { } room && players.All(player => GetVoiceRoomId(player) == room);
    }

    [Fact]
    public void Players_return_to_their_friends_voice_channel_after_a_boat_trip()
    {
        using var park = new TestPark();
        var (anna, ben, cleo, dora) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"), park.Join("dora"));
        ParkPlayer[] players = [anna, ben, cleo, dora];
        park.RunUntil(AreTogether);
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, 5, default, ben.Uid, 0));
        // The invitation has to reach Ben before he can accept it.
        park.Run(1);
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, 5, anna.Uid, true));
        park.RunUntil(() => anna.Self!.IsInBoat && ben.Self!.IsInBoat);
        park.Run(5);
        // Only Anna asks to leave the boat, but the condition below is met only when Ben is back
        // with the friends on land as well.
        anna.Do(() => GameService.Instance.OnSendCSFacilityExit(FacilityType.Tboat, 5));
        park.RunUntil(AreTogether);

        // The same room ID isn't enough: each client must also list the three others, so its list
        // of members has to be up to date after the trip.
        bool AreTogether() => GetVoiceRoomId(anna) is { } room
            && players.All(player => GetVoiceRoomId(player) == room && GetUidsInVoiceRoom(player).Count == 3);
    }

    /// <summary>
    /// Also turns the player to rotation 0, for tests in which it matters which side of a player
    /// somebody stands on.
    /// </summary>
    private static void MovePlayerTo(ParkPlayer player, Vector3 position) => player.Do(() =>
    {
        player.Self!.ForceSetPosition(position);
        player.Self.ForceSetRotation(0);
    });

    /// <summary>
    /// Loads the icon in the player's own client. The tests compare it by reference, which works
    /// because loading the same path again there returns the same object.
    /// </summary>
    private static Sprite? LoadIcon(ParkPlayer player, string iconName) =>
        player.Do(() => ResourceManager.Instance.LoadSprite("UI/Common/Textures/" + iconName));

    /// <summary>
    /// Null while the player is in no channel. This is the main room, so a room that was joined as
    /// a sub room doesn't show up here.
    /// </summary>
    private static string? GetVoiceRoomId(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

    /// <summary>
    /// The player's own ID is not included, and residents are listed like players, so a test with
    /// residents can't take the count for a number of friends.
    /// </summary>
    private static List<long> GetUidsInVoiceRoom(ParkPlayer player) => player.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId());
}
