#pragma once
#include "commerce/BuyRecords.h"
#include "engine/scene/Types.h"

// What there is to buy, and what the person has of it.

namespace zevrin::commerce::collectables {

/// Reads the catalogue.
class GetNFTCollectionRequest : public engine::Component {
 public:
  engine::Event<std::string> OnError;
  engine::Event<std::vector<NFTCollectionItem>> onUpdate;
  std::string path = "/api/v1/nft/catalog";
  bool sendOnEnable = false;

  /// An answer that is still to come doesn't count any more.
  void SendRequest();

 protected:
  void WhenEnabled() override {
    if (sendOnEnable) SendRequest();
  }

 private:
  engine::Routine Read();
};
BOOST_DESCRIBE_STRUCT(GetNFTCollectionRequest, (),
                      (OnError, onUpdate, path, sendOnEnable, SendRequest))

/// Reads what the person owns. Without a token nothing happens.
class GetNFTInventoryRequest : public engine::Component {
 public:
  engine::Event<std::string> OnError;
  engine::Event<std::vector<NFTInventoryItem>> onUpdate;  // not when he owns nothing
  engine::Event<bool> OnNullData;                         // whether he owns nothing
  std::string path = "/api/v1/nft/inventory";
  NFTInventoryResponse debugResponse;  // the last one

  /// Does nothing while it is hidden.
  void SendRequest() {
    StopRoutines();
    if (Owner().IsActiveInHierarchy()) StartRoutine(Read());
  }

 private:
  engine::Routine Read();
  void Update(std::vector<NFTInventoryItem> items);
};
BOOST_DESCRIBE_STRUCT(GetNFTInventoryRequest, (),
                      (OnError, onUpdate, OnNullData, path, debugResponse, SendRequest))

/// A scene's own copy of the catalogue, from which its stands take what they show.
class NFTCollectionBehaviour : public engine::Component {
 public:
  std::vector<NFTCollectionItem> nftCollection;
  engine::Event<> onCollectionUpdated;

  /// Whether it has been filled once.
  bool initialized() const { return _initialized; }
  void UpdateCollection(const std::vector<NFTCollectionItem>& items);
  /// Tells nobody.
  void AddItem(const NFTCollectionItem& item) { nftCollection.push_back(item); }

  /// The first that fits, or none. It lasts until the list changes.
  const NFTCollectionItem* GetItem(const std::string& name) const;
  const NFTCollectionItem* GetItem(int id) const;

 private:
  bool _initialized = false;
};
BOOST_DESCRIBE_STRUCT(NFTCollectionBehaviour, (),
                      (nftCollection, onCollectionUpdated, UpdateCollection, AddItem))

/// Adds an item of the scene's own making to a collection.
class NFTCreateBehaviour : public engine::Component {
 public:
  engine::Ref<NFTCollectionBehaviour> collection;
  int id = 0;
  std::string nftName, description, picture, video;
  int price = 0;

  /// What is no whole number changes nothing.
  void SetNFTPrice(const std::string& text);
  void AddNewNFT() { collection->AddItem({id, nftName, description, picture, video, price}); }
};
BOOST_DESCRIBE_STRUCT(NFTCreateBehaviour, (),
                      (collection, id, nftName, description, picture, video, price, SetNFTPrice,
                       AddNewNFT))

}  // namespace zevrin::commerce::collectables
