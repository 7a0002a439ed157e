/*
 * Simulated players act in a test park while the names of the sounds started on one client are
 * recorded, and each action is checked by the sounds that follow it. In the first two tests a
 * local AssertHeard clears the record, performs the action and lets the park run before comparing,
 * so earlier sounds cannot satisfy a later check. Steps within a test build on each other, since
 * positions, movement and open windows carry over. The last test needs no park and inspects loaded
 * gift objects instead.
 */
using System.Numerics;

namespace Client.Tests.Park;

public sealed class HearingTests
{
    [Fact]
    public void Player_hears_their_own_actions_and_the_players_nearby()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        park.Run(3);
        var heard = anna.RecordSounds();

        AssertHeard(() => ben.Do(() => ben.Self!.moveVector = new Vector2(1, 0)), 1, "step_stone");
        // Ben has to stand still before Anna moves, or his step_stone sounds could satisfy the
        // next check, which is meant for her own steps.
        ben.Do(() => ben.Self!.moveVector = default);
        park.Run(1);
        // Footsteps on the paved square sound different from those on the lawn.
        AssertHeard(() => anna.Do(() => anna.Self!.moveVector = new Vector2(0, 1)), 2, "step_stone");
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-20, 0, -30)));
        AssertHeard(() => anna.Do(() => anna.Self!.moveVector = new Vector2(0, -1)), 1, "step_grass");
        // Clearing the movement in the same action keeps this to a jump on the spot, and two
        // seconds leave room for both take-off and landing.
        AssertHeard(() => anna.Do(() => (anna.Self!.moveVector, anna.Self.jumpFlag) = (default, true)), 2, "jump", "land");

        AssertHeard(() => anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIFriendList)), 0.5, "window_open");
        AssertHeard(() => Press(anna.Window!.BtnClose!), 0.5, "click", "window_close");
        AssertHeard(() => anna.Do(() => DataManager.Instance.UpdateMoney(700, 0)), 0.1, "coins_in");
        // The first argument acts as the new balance, not a change: going from 700 to 600 must
        // sound like spending although 600 is positive.
        AssertHeard(() => anna.Do(() => DataManager.Instance.UpdateMoney(600, 0)), 0.1, "coins_out");

        void Press(Button button)
        {
            var place = button.Get<UIRect>()!;
            var frame = anna.World.Input.Frame;
            (frame.PointerPosition, frame.IsLeftButtonDown) = (place.ToSurface(place.Corner + place.Actual / 2), true);
            park.Run(0.1);
            // The button stays down for 0.1 seconds so that the client sees the press; the release
            // is picked up when AssertHeard runs the park afterwards.
            frame.IsLeftButtonDown = false;
        }

        // Passes when each expected name occurs at least once; order, repeats and additional
        // sounds are ignored, which tolerates footsteps continuing in the background.
        void AssertHeard(Action action, double seconds, params string[] expected)
        {
            heard.Clear();
            action();
            park.Run(seconds);
            foreach (var sound in expected) Assert.Contains(sound, heard);
        }
    }

    [Fact]
    public void Invitations_messages_and_attacks_have_their_own_sounds()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        park.Run(2);
        var heard = ben.RecordSounds();
        AssertHeard("invitation", () => anna.Do(() => ImManager.Instance.Meet(ben.Uid)));
        // Depends on the step before, because Ben can only accept the question that Anna's
        // invitation opened.
        AssertHeard("friend", () => ben.AnswerQuestion("接受"));
        AssertHeard("letter", () => anna.Do(() => ImManager.Instance.SendIMMessage("ben", "早", 1)));
        AssertHeard("hammer", () => anna.Do(() => PropsManager.Instance.UseProp(200001, 1, ben.Uid)));
        AssertHeard("invitation", () => anna.Do(() => GameService.Instance.OnSendCSFacilityStart(
            DefProto.Facility.Types.Type.TferrisWheel, 2001, default, ben.Uid, 0)));

        void AssertHeard(string sound, Action action)
        {
            heard.Clear();
            action();
            park.Run(1.5);
            // Except removes interface sounds and also duplicates, so "hammer", "click", "hammer"
            // still equals ["hammer"], while any other sound fails the check.
            Assert.Equal([sound], heard.Except(["click", "window_open", "window_close"]));
        }
    }

    [Fact]
    public void Sound_in_the_park_plays_only_a_few_times_at_once()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Run(1);
        var heard = anna.RecordSounds();
        anna.Do(() =>
        {
            // All twenty requests are made within one action, with no park time between them, so
            // they compete to play together.
            for (var i = 0; i < 20; i++)
                SoundManager.Instance.PlayEffectMusic(
                    "Assets/Art_Demo/Environment/PetHome/Sound/Dog_Bark.mp3", range: 6, position: anna.Self!.Transform.Position);
        });
        park.Run(0.2);
        // The lower bound proves that the limit does not silence the sound altogether.
        Assert.InRange(heard.Count(sound => sound == "Dog_Bark"), 1, 5);
    }

    [Fact]
    public void Every_gift_has_a_sound()
    {
        using var client = new TestClient();
        // The tables must be loaded before the gift list is read from them.
        TableManager.Instance.LoadTables();
        foreach (var row in TableManager.Instance.GetGiftList()!)
            Assert.Contains(
                ResourceManager.Instance.LoadSceneObject(row.PreafabPath!)!.GetAllBelow<SoundSource>(),
                sound => sound is { PlaysOnEnable: true, Clip: not null });
    }
}
