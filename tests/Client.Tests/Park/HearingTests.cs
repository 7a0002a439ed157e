using System.Numerics;

namespace Client.Tests.Park;

public sealed class HearingTests
{
    [Fact]
    public void Players_hear_what_they_do_and_what_happens_beside_them()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        park.Run(3);
        var heard = anna.Listen();

        Heard(() => ben.Do(() => ben.Self!.moveVector = new Vector2(1, 0)), 1, "step_stone");
        ben.Do(() => ben.Self!.moveVector = default);
        park.Run(1);
        // Over the paving of the square, down to the lawn.
        Heard(() => anna.Do(() => anna.Self!.moveVector = new Vector2(0, 1)), 2, "step_stone");
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(-20, 0, -30)));
        Heard(() => anna.Do(() => anna.Self!.moveVector = new Vector2(0, -1)), 1, "step_grass");
        Heard(() => anna.Do(() => (anna.Self!.moveVector, anna.Self.jumpFlag) = (default, true)), 2, "jump", "land");

        Heard(() => anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIFriendList)), 0.5, "window_open");
        Heard(() => Press(anna.Window!.BtnClose!), 0.5, "click", "window_close");
        Heard(() => anna.Do(() => DataManager.Instance.UpdateMoney(700, 0)), 0.1, "coins_in");
        Heard(() => anna.Do(() => DataManager.Instance.UpdateMoney(600, 0)), 0.1, "coins_out");

        void Press(Button button)
        {
            var place = button.Get<UIRect>()!;
            var frame = anna.World.Input.Frame;
            (frame.Pointer, frame.LeftButton) = (place.ToSurface(place.Corner + place.Actual / 2), true);
            park.Run(0.1);
            frame.LeftButton = false;
        }

        void Heard(Action deed, double seconds, params string[] expected)
        {
            heard.Clear();
            deed();
            park.Run(seconds);
            foreach (var sound in expected) Assert.Contains(sound, heard);
        }
    }

    [Fact]
    public void Players_hear_what_friends_want_of_them()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null);
        park.Run(2);
        var heard = ben.Listen();
        Heard("invitation", () => anna.Do(() => ImManager.Instance.Meet(ben.Uid)));
        Heard("friend", () => ben.Answer("接受"));
        Heard("letter", () => anna.Do(() => ImManager.Instance.SendIMMessage("ben", "早", 1)));
        Heard("hammer", () => anna.Do(() => PropsManager.Instance.UseProp(200001, 1, ben.Uid)));
        Heard("invitation", () => anna.Do(() => GameService.Instance.OnSendCSFacilityStart(
            DefProto.Facility.Types.Type.TferrisWheel, 2001, default, ben.Uid, 0)));

        void Heard(string sound, Action deed)
        {
            heard.Clear();
            deed();
            park.Run(1.5);
            Assert.Equal([sound], heard.Except(["click", "window_open", "window_close"]));
        }
    }

    [Fact]
    public void Every_gift_is_heard()
    {
        using var client = new TestClient();
        TableManager.Instance.LoadTables();
        foreach (var row in TableManager.Instance.GetGiftList()!)
            Assert.Contains(
                ResourceManager.Instance.LoadSceneObject(row.PreafabPath!)!.GetAllBelow<SoundSource>(),
                sound => sound is { PlaysOnEnable: true, Clip: not null });
    }
}
