using DefProto;

namespace Client;

/// <summary>Shows the buttons for choosing how to play the pop-up bucket, a barrel game for two players.</summary>
public sealed partial class MainUI
{
    public void UpdateParkPopUpBucketBtns(bool show)
    {
        ClearActivityBtn();
        if (show && !ParkDataManager.Instance.PopUpBucketIsAnimation) AddActivityBtn(ParkDataManager.Instance.GetPopUpBucketBtnInfos());
    }

    private void UpdatePopUpBucketState(PopUpBucketState? state)
    {
        if (state is null) return;
        if (state.ModelType == ModelType.Mtidle) UpdateParkPopUpBucketBtns(true);
        else ClearActivityBtn();
    }

    private void SetPopUpBucketButtonState(bool show)
    {
        if (show && ParkDataManager.Instance.GetPopUpBucketPlayerId() is not null) UpdateParkPopUpBucketBtns(true);
    }
}
