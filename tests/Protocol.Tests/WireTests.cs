using DefProto;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;

namespace Protocol.Tests;

/// <summary>Tests the binary format of messages, which other versions of the game and stored files depend on.</summary>
public class WireTests
{
    public static TheoryData<IMessage, string> Encodings => new()
    {
        { new CSRoomSceneExit(), "" },
        { new SCSceneUpdate { Frame = new SceneFrame() }, "0A00" },
        { new SceneHeartBeatReq { PlayerUid = 1 }, "0801" },
        { new SceneJoinReq { RtcAppId = -1 }, "50FFFFFFFFFFFFFFFFFF01" },
        { new SceneJoinReq { Transform = new Transform() }, "6A00" },
        { new CSPhoneDetail { Status = CSPhoneDetail.Types.Status.Pause }, "0802" },
        { new CSLogin { ExtraParams = { { 5, "a" }, { 2, "b" } } }, "9A01050805120161" + "9A01050802120162" },
        { new CSPetHouseBathe { Part = { 1, 2, 300 } }, "12040102AC02" },
    };

    [Theory]
    [MemberData(nameof(Encodings))]
    public void Message_has_the_expected_binary_format(IMessage message, string hex)
    {
        Assert.Equal(hex, Convert.ToHexString(message.ToByteArray()));
        Assert.Equal(message, message.Descriptor.Parser.ParseFrom(Convert.FromHexString(hex)));
    }

    [Fact]
    public void Packed_message_contains_its_full_type_name()
    {
        var packed = Any.Pack(new BilliardsCustomData.Types.RotateCueParam());
        Assert.Equal("type.googleapis.com/billiards.BilliardsCustomData.RotateCueParam", packed.TypeUrl);
        Assert.False(packed.TryUnpack(out CSPing _));
    }

    [Fact]
    public void Speed_units_have_the_right_symbols()
    {
        var values = RouteReflection.Descriptor.EnumTypes[0].Values;
        Assert.Equal(["km/h", "mph"], values.Select(value => value.GetOptions().GetExtension(RouteExtensions.Name)));
    }
}
